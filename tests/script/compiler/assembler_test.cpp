/*
 * Compiles short scripts and checks the commands, slots, labels and errors that result, in part by
 * running them. StoredList turns a script into nested lists and shows one of them as text: 1 holds
 * the command codes, 2 the arguments and 4 the source lines. Command 0 is a placeholder and the
 * last one an added return, so the commands of the source count from 1, and jump targets use the
 * same numbers. In the sources a | separates lines.
 */
#include <filesystem>
#include <fstream>

#include "script/compiler/script_lists.h"
#include "script/files/file.h"
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

using Assembler = ScriptTest;
using testing::ElementsAre;

// Nested lists as "[1 [a null]]".
std::string ListText(const Value& value) {
    // Anything that isn't a collection ends the recursion as plain text.
    const Collection* list = value.GetCollection();
    if (list == nullptr) return value.IsNull() ? "null" : TextOf(value).Str();
    std::string text;
    for (std::size_t i = 0; i < list->Count(); ++i) text += (i == 0 ? "" : " ") + ListText(list->At(i));
    return "[" + text + "]";
}

std::string StoredList(const Shared<Script>& script, std::size_t index) {
    return ListText(ScriptToLists(*script).GetCollection()->At(index));
}

TEST_F(Assembler, CommandsAreFoundByNameAndOperandCount) {
    struct Case {
        const char* name;
        std::size_t count;
        int code;
    };
    // The operand count picks among the forms of a name: cgf is 296 with 8 operands and 302 with
    // 9. "SET" shows that case matters; it falls back to 193, the code of cpuExec.
    for (const Case c : {Case{"set", 2, 17},
                         {"set", 5, 39},
                         {"get", 12, 44},
                         {"SET", 2, 193},
                         {"goto", 1, 113},
                         {"lab", 1, -16711681},
                         {"cgf", 8, 296},
                         {"cgf", 9, 302},
                         {"cpuExec", 0, 193}}) {
        EXPECT_EQ(static_cast<int>(getCommandCode(c.name, c.count)), c.code) << c.name << c.count;
    }
}

// Containers store these lists, so they are a file format.
TEST_F(Assembler, ProducesTheStoredForm) {
    const Shared<Script> script = Compile("main:|set $a 5|if $a|trace hi|endIf|");
    EXPECT_EQ(StoredList(script, 1), "[0 17 126 50 213]");
    // A single argument is stored bare, several as a list. The if gets slot 0 and target 4, the
    // closing return, because endIf leaves no command behind.
    EXPECT_EQ(StoredList(script, 2), "[null [0 5] [0 4] hi null]");
    EXPECT_EQ(StoredList(script, 3), "[null null [3 0 0] null null]");
    EXPECT_EQ(StoredList(script, 4), "[0 2 3 4 0]");
    EXPECT_EQ(StoredList(script, 5), "[0 2 2 1 0]");
    EXPECT_EQ(script->LineOfLabel("main"), 1);
    EXPECT_EQ(script->stackSize, 1);
    EXPECT_EQ(StoredList(Compile("ret"), 4), "[0 1 0]");
    // This is the sum that CRC::hashStringAsShort gives for "abc".
    EXPECT_EQ(Compile("abc")->sourceCRC, 25029);
    EXPECT_EQ(Compile(""), nullptr);
}

TEST_F(Assembler, ChoosesTheCommandForEachFormOfALine) {
    struct Case {
        const char *source, *codes, *arguments;  // between the placeholder and the closing return
    };
    // Formulas are stored in postfix order: $a+$o.p*2 becomes $a, $o.p, 2, then 18 for * and 16
    // for +. In the chain of if, elseif and else, command 1 goes to 3 when its test fails, and
    // command 2 jumps to 5, behind the chain.
    const Case cases[] = {
        {"$x = foo", "17", "[0 foo]"},
        {"$x = foo bar", "193 16", "[foo bar] 0"},
        {"foo", "193", "[foo]"},
        {"sub 1 2 => $x", "444", "[0 1 2]"},
        {"createObj => $x", "279", "0"},
        {"foo => $x.a", "193 37", "[foo] [3 0 a]"},
        {"set $a.b 5", "38", "[[3 0 b] 5]"},
        {"set $a.b.c 5", "25", "[[4 0 b c] 5]"},
        {"set $a b c $reg", "24", "[3 0 b c]"},
        {"get $a", "32", "0"},
        {"get $a.b $k", "43", "[0 b 1]"},
        {"get Foo x", "261", "[Foo x]"},
        {"getc Foo a.b", "262", "[Foo a b]"},
        {".f 1 2 3 4 5 6 7", "296", "[f 1 2 3 4 5 6 7]"},
        {".f 1 2 3 4 5 6 7 8", "302", "[f 1 2 3 4 5 6 7 8]"},
        {"cgf $name 1", "562", "[0 1]"},
        {"$o.p.m 1", "27 594", "[2 0 [3 0 p]] [null m 1]"},
        {"trace $a+$o.p*2", "75 50", "[2 5 [[2 0] [4 4 1 p] [1 2] [18] [16]]] null"},
        {"trace $a-$b-1", "75 50", "[2 5 [[2 0] [2 1] [17] [1 1] [17]]] null"},
        {"if $reg|endIf", "23 126", "[2 0] [0 3]"},
        {"if $a > $a.n|endIf", "27 499", "[2 1 [3 0 n]] [0 null 3]"},
        {"if 1|elseif 2|else|endIf", "126 113 126 134", "[1 3] 5 [2 5] 5"},
        {"for $i 0 $o.n|continue|endFor", "27 371 141 27 372", "[2 2 [3 1 n]] [0 0 null 6] 5 [5 1 [3 1 n]] [0 null 3]"},
        {"lab top|call $f|jmp top", "180 113", "0 1"},
    };
    for (const Case& c : cases) {
        const Shared<Script> script = Compile(c.source);
        EXPECT_EQ(StoredList(script, 1), Format("[0 {0} 213]", c.codes)) << c.source;
        EXPECT_EQ(StoredList(script, 2), Format("[null {0} null]", c.arguments)) << c.source;
        // This holds for the last case too: a name set by lab is resolved to a command number and
        // not kept, unlike a label such as main: above.
        EXPECT_TRUE(script->labels.IsEmpty());
    }
    // The entry comes from "get Foo x", which is compiled as getc; no other case may log a
    // correction.
    EXPECT_THAT(log, ElementsAre("GSASM自动纠错：L1 get>getc"));
}

TEST_F(Assembler, ReadsLiteralsAndSeparators) {
    // A leading minus makes a double, and an unset variable negates to NaN. The // starts a
    // comment even inside quotes, which cuts the text after http:. A carriage return ends a line,
    // and add with one operand adds to the last result.
    Check({
        {"ret 5", "int32 5"},
        {"ret -5", "double -5"},
        {"ret .5", "double 0.5"},
        {"ret 1e5", "int32 0"},
        {"ret -$a", "double NaN"},
        {"ret a.b", "text a.b"},
        {"ret \"1, 2 + $x\"", "text 1, 2 + $x"},
        {R"(ret "a\\tb\n\q")", "text a\\\tb\nq"},
        {"ret \"http://x\"", "text \"http:"},
        {"\t add,1,2;; \r|ret ;\r|", "int32 3"},
        {"get 1\radd 2 // three", "int32 3"},
        {"lab \"skipped\"|ret \"second\"", "text second"},
    });
}

TEST_F(Assembler, RefusesBadSourceWithItsLine) {
    const ScriptCase cases[] = {
        {"set $x, 5", "an argument is empty"},
        {"x = 5", "命令17(0x11=)#2L2的第一参数必须是变量"},
        {"add 1 2 => $x.y", "命令443(0x1BB)#2L2)是一个setter"},
        {"ret 1+2%3", "解析第2行公式时出现不能解析的符号%"},
        {"ret $a--1", "解析第2行公式时出现不能解析的符号--"},
        {"ret (1+2", "the parentheses of a formula are not balanced"},
        {"ret 1+2)*(3", "the parentheses of a formula are not balanced"},
        {"if 1", "case和caseEnd数量不匹配"},
        {"if 1 <> 2|endIf", "expected a comparison"},
        {"else", "else找不到对应的if数量不匹配"},
        {"elseif 1", "elseif找不到对应的if数量不匹配"},
        {"endIf", "L2:if和endIf数量不匹配，endIf数量较多"},
        {"endLoop", "L3发现循环的头尾数量不一致！尾部数量较多"},
        {"endSwitch", "switchEnd的数量超过了switch的数量"},
        {"case $a", "case的参数必须是常量"},
        {"break", "break or continue outside"},
        {"jmp nowhere", "there is no label \"nowhere\""},
    };
    for (const ScriptCase& c : cases) {
        EXPECT_THAT(Run(std::string("nop|") + c.source),
                    testing::StartsWith(Format("!as3R.Error: line 2: {0}", c.outcome)));
    }
    EXPECT_EQ(Run("switch|default|default"), "!as3R.Error: line 3: 一个switch中出现多个default");
    EXPECT_EQ(Run("switch|default|case 1"), "!as3R.Error: line 3: case after the default of its switch");
}

TEST_F(Assembler, NestingIsLimitedByMemoryAlone) {
    constexpr std::size_t depth = 30'000;
    std::string source;
    // Blocks and parentheses both go 30,000 deep, which could exhaust the call stack of a compiler
    // that recursed once per level.
    for (std::size_t i = 0; i < depth; ++i) source += "if 1|";
    source += "get 1+" + std::string(depth, '(') + "2" + std::string(depth, ')');
    for (std::size_t i = 0; i < depth; ++i) source += "|endIf";
    EXPECT_EQ(Run(source), "double 3");
}

TEST_F(Assembler, LabelsDeclareParametersAndPrivateStacksRestartTheSlots) {
    // The label g declares $a and $b as slots 1 and 2, behind $x in the shared stack, while "f:
    // $none" declares nothing.
    const Shared<Script> shared = Compile("set $x 1|f: $none|g:$a: $b|ret");
    EXPECT_EQ(shared->FirstParameterSlot(shared->LineOfLabel("g")), 1);
    EXPECT_EQ(shared->variables.Get("$b"), 2);
    EXPECT_FALSE(shared->variables.Contains("$none"));

    // With private stacks f numbers $a and $b from slot 0 and stores a size of 2, and $this in g
    // starts at 0 again. The script as a whole then has no stack size.
    const Shared<Script> own = Compile("f:|set $a $b|g:|set $this 1|h:", {.usePrivateStack = true});
    EXPECT_EQ(StoredList(own, 2), "[null 2 [0 1] 1001 [0 1] 0 null]");
    EXPECT_EQ(own->stackSize, std::nullopt);
    EXPECT_EQ(own->recLevel, 2);
}

TEST_F(Assembler, AScriptCanContinueWithTheVariablesOfAMachine) {
    Run("set $first 1|set $kept 7");
    // The first run left $kept in the machine. Passing that machine to the compiler lets the new
    // script find the variable, so 7 + 2 gives 9.
    EXPECT_EQ(Shown(vm->runScript(Compile("set $new 2|ret $kept+$new", {.keepMemoryForVM = vm.Get()}))), "int32 9");
}

TEST_F(Assembler, MetaCommentsAreKeptOnRequest) {
    // The line with [useMeta] yields no command, so index 1 is the set.
    EXPECT_THAT(Compile("//[useMeta]|set $x 5//[noEncrypt]|nop // plain")->Lines()[1].comment,
                ElementsAre("[noEncrypt]"));
    EXPECT_THAT(Compile("set $x 5//[noEncrypt]")->Lines()[1].comment, ElementsAre());
}

TEST_F(Assembler, OnlyAssembleFileReadsFiles) {
    // The process id keeps the files of parallel runs apart.
    const std::string stem = testing::TempDir() + "assembler_test" + std::to_string(getpid());
    // The unnamed streams close at the end of their statements, so both files are complete before
    // they are read.
    std::ofstream(stem + ".txt") << "ret 1";
    std::ofstream(stem + ".gs", std::ios::binary) << WriteContainer(*Compile("ret 2"));
    GSAssemblerLite assembler;
    const Shared<Script> text = assembler.assembleFile(as3r::File(stem + ".txt"));
    EXPECT_THAT(text->name.Str(), testing::EndsWith(".txt"));
    EXPECT_EQ(Shown(vm->runScript(text)), "int32 1");
    EXPECT_EQ(Shown(vm->runScript(assembler.assembleFile(as3r::File(stem + ".gs")))), "int32 2");
    // assemble takes its argument as source text, so .f is a command here and not a file name.
    EXPECT_EQ(assembler.assemble(".f")->Lines()[1].code, Command::cgf1);
    for (const char* extension : {".txt", ".gs"}) std::filesystem::remove(stem + extension);
}

}  // namespace
}  // namespace rail::gs
