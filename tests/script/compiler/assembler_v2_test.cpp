#include "script/compiler/assembler_v2.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/value/conversion.h"
#include "script/compiler/name_scrambler.h"
#include "script/dynamic/script_error.h"
#include "script/vm/virtual_machine.h"
#include "tests/damage.h"

namespace rail::gs {
namespace {

Value RunV2(std::string_view text) {
    return MakeShared<GSVirtualMachine>()->runScript(GSAssemblerLiteV2().assemble(text));
}

TEST(SecondAssembler, ReadsItsOwnSyntax) {
    const std::pair<const char*, Value> cases[] = {
        {R"(ret "a\"b\s\\\n//;")", "a\"b \\\n//;"},
        {"set $b 2\rret \"x\"+$b", "x2"},
        {"ret (1+2)*3 ;note", 9.0},
        {"/note\r\n  ;note\n$x = 5//note\nret $x", 5},
        {"ret -5", -5},
        {"ret .5", 0.5},
        {"ret 12ab", 0},
        {"ret @7", 7.0},
        {"add \"ab\"cd => $x\nret $x", "abd"},
        {"set $x, 5\nret $x,", 5},
        {"createObj => $o\n$o.a = 1\nget $o\n.b = 2\nret $o.a+$o.b", 3},
        {"call f 2 3\nret\nf:$a $b\nret $a*$b", 6.0},
    };
    for (const auto& [text, result] : cases) EXPECT_EQ(RunV2(text), result) << text;
}

TEST(SecondAssembler, NamesWhatIsWrong) {
    EXPECT_THAT([] { RunV2("nop\nret \"open\\\""); },
                testing::ThrowsMessage<as3r::Error>(testing::HasSubstr("字符串没有对应引号，位置L1")));
    EXPECT_THAT([] { RunV2("x = 5"); },
                testing::ThrowsMessage<as3r::Error>(testing::HasSubstr("等号左侧必须是$或.开头")));
}

TEST(SecondAssemblerFuzz, AnyTextGivesAScriptOrAnError) {
    Damage damage(
        "main:$a $b\r\nfor $i 0 $a.n\nif $i > (1+2)*3 ;c\n$o.x = \"a\\n\"+$i\nendIf\n.f \"s\" -2.5 => $r\nendFor\nret "
        "@$r");
    for (int i = 0; i < 3000; ++i) {
        try {
            GSAssemblerLiteV2().assemble(damage.Next());
        } catch (const Exception&) {
        }
    }
}

class ScramblerTest : public testing::Test {
protected:
    ScramblerTest() {
        for (const char* name : {"coach", "seats", "main", "Bar", "$x"}) names->Add(name, std::string("_") + name);
        scrambler.setDic(names);
    }

    Shared<as3r::AS3DynamicObject> names = MakeShared<as3r::AS3DynamicObject>();
    GSEncrypter scrambler;
};

TEST_F(ScramblerTest, TheScriptRunsOnAHostWithTheNewNames) {
    const auto coach = MakeShared<as3r::AS3DynamicObject>(), train = MakeShared<as3r::AS3DynamicObject>();
    train->Add("_coach", coach);
    train->Add("plain", 100);
    for (const bool optimize : {true, false}) {
        const Shared<Script> script = GSAssemblerLite().assemble(R"(//[useMeta]
            main:
            set $this.coach.seats 20
            get $this coach seats => $x
            get $this plain //[noEncrypt]
            ret $reg+$x+$this.coach.seats)",
                                                                 {.optimize = optimize});
        scrambler.encryptScript(scrambler.encryptScript(script, nullptr, true), nullptr, true);
        EXPECT_EQ(TextOf(MakeShared<GSVirtualMachine>()->runScript(script, {.ptr = "_main", .thisObj = train})), "140");
        EXPECT_EQ(coach->Find("_seats"), Value(20));
    }
}

TEST_F(ScramblerTest, AMissingNameLeavesTheScriptAsItWas) {
    const Shared<Script> script = GSAssemblerLite().assemble("main:\nget $a seats\nget $a beds");
    EXPECT_THROW(scrambler.encryptScript(script, nullptr, true), as3r::Error);
    EXPECT_FALSE(script->encrypted);
    EXPECT_EQ(script->LineOfLabel("main"), 1);
    EXPECT_EQ(*script->Lines()[1].ConstantAt(1), Value("seats"));
}

TEST_F(ScramblerTest, AQuotedPathOfAVariableKeepsTheVariable) {
    const Shared<Script> script = GSAssemblerLite().assemble("set $o \"$x.seats.beds\" 1");
    scrambler.encryptScript(script);
    EXPECT_EQ(*script->Lines()[1].ConstantAt(1), Value("$x._seats.beds"));
}

TEST_F(ScramblerTest, SomeNamesAreNeverMapped) {
    for (const char* name : {"$x", "12.5", "toString", "String"}) EXPECT_EQ(scrambler.encryptString(name), name);
    EXPECT_EQ(scrambler.encryptClass("flash.Bar"), "flash.Bar");
    EXPECT_EQ(scrambler.encryptClass("foo.Bar"), "foo._Bar");
}

}  // namespace
}  // namespace rail::gs
