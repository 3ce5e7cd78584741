/*
 * Drives the script classes from Lua. One Lua state gets an assembler, a cpu with an added
 * command, a machine with a patched command and an expression reader, and then a table of Lua
 * expressions is evaluated against them and compared as text. The cases run in order in that one
 * state, so the last one reads the atoms that the case before it left in the reader.
 */
#include "engine/lua/environment.h"
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

using ScriptClasses = ScriptTest;

TEST_F(ScriptClasses, LuaCompilesRunsAndExtendsGeneralScripts) {
    const std::pair<const char*, const char*> cases[] = {
        {"assembler:assemble('ret 1', nil, 'fare').name", "fare"},
        {"assembler:assemble('ret 1', {keepSourceCode = true}).sourceCode", "ret 1"},
        {"gs.GSVirtualMachine(cpu):runScript(assembler:assemble('double 21'))", "42"},
        {"patched:runScript(assembler:assemble('add 1 2'))", "12"},
        {"gs.Enum_GSCmd.getCommandCode('lab', 1)", "-16711681"},
        {"gs.Enum_GSPreCmd.lab1", "-16711681"},
        {"reader:calcutePostfix(nil, reader:toEvalPostfixLoadString('1+2*3'))", "7"},
        {"reader.atoms[3]", "3"},
    };
    engine::LuaEnvironment lua;
    lua.DoString(R"(gs = Game.as3R.tarnwick.execLogic.generalScript
        assembler = gs.GSAssemblerLite()
        cpu = gs.CSharpGSCpuBase()
        cpu:AddExtension('double', function(operands, count) return operands[1] * count end)
        patched = gs.GSVirtualMachine()
        patched:addTempFunctionPatch(gs.Enum_GSCmd.add2, function(a, b) patched.reg = a * 10 + b end)
        reader = Game.as3R.tarnwick.generalCode.common.SimpleECMACodeReader()
        reader:initEval())");
    // The patched `add 1 2` gives 1 * 10 + 2 = 12 instead of 3, which shows that the Lua function
    // ran.
    for (const auto& [expression, result] : cases) {
        EXPECT_EQ(TextOf(lua.DoString("return " + std::string(expression)).front()), result) << expression;
    }
}

}  // namespace
}  // namespace rail::gs
