/*
 * Runs short scripts, with | between their lines, and compares the result, shown as type and
 * value, or as ! and an exception. Commands like `get` leave a value in $reg; commands that lack
 * an operand take it from there, and a script that ends without returning a value yields it. The
 * tests go from single comparisons over loops, switches and functions to errors and very deep
 * recursion.
 */
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

using FlowCommands = ScriptTest;

TEST_F(FlowCommands, EveryComparisonWorksInEveryFamily) {
    // Whether it holds for 1, 2, 3 and NaN against 2. Guards and ifs let NaN pass, jumps and breaks don't.
    struct Comparison {
        // The last two hold one digit for each of the four left values, in order. For "lt", 1001
        // means that it holds for 1 and NaN, and 1000 that it holds for 1 alone.
        const char *name, *jumpName, *lenient, *strict;
    };
    const Comparison comparisons[] = {{"eq", "eq", "0100", "0100"}, {"neq", "ne", "1011", "1011"},
                                      {"lt", "lt", "1001", "1000"}, {"le", "le", "1101", "1100"},
                                      {"gt", "gt", "0011", "0010"}, {"ge", "ge", "0111", "0110"}};
    // Each form returns 1 if the comparison holds. {0} is the name used by ifs and breaks, {1} the
    // one used by jumps; they differ only for "neq" and "ne".
    const char* lenientForms[] = {
        "j{1} $a 2|ret 1|ret 0",
        "get $a|j{1} 2|ret 1|ret 0",
        "if{0} $a 2|ret 1|endIf|ret 0",
        "get $a|if{0} 2|ret 1|endIf|ret 0",
        "if $a {0} 1+1|ret 1|endIf|ret 0",
        "if 0|elseif{0} $a 2|ret 1|else|ret 0|endIf",
        "get $a|if 0|elseif{0} 2|ret 1|else|ret 0|endIf",
    };
    // Here a comparison that holds jumps to the label or leaves the loop, and so reaches `ret 1`.
    const char* strictForms[] = {
        "j{1} $a 2 yes|ret 0|yes:|ret 1",
        "loop|{0}ForBreak $a 2|ret 0|endLoop|ret 1",
        "loop|get $a|{0}ForBreak 2|ret 0|endLoop|ret 1",
    };
    const char* lefts[] = {"1", "2.0", "3", "$NaN"};
    for (const Comparison& comparison : comparisons) {
        for (int i = 0; i < 4; ++i) {
            const auto check = [&](const char* form, const char* holds) {
                // For "eq" and the left value 1, the first form becomes `set $a 1|jeq $a 2|ret
                // 1|ret 0`. The digit is 0, so int32 0 is expected.
                const std::string source =
                    Format("set $a {0}|", lefts[i]) + Format(form, comparison.name, comparison.jumpName);
                Check({{source.c_str(), holds[i] == '1' ? "int32 1" : "int32 0"}});
            };
            for (const char* form : lenientForms) check(form, comparison.lenient);
            for (const char* form : strictForms) check(form, comparison.strict);
        }
    }
}

TEST_F(FlowCommands, BranchesOnTruth) {
    // Without a label, `jet 1` is a guard that lets the next line run; with a label it jumps away
    // when true, so the two return a and b. `if` without an operand tests $reg. In the chain both
    // conditions are true, and only the first branch may run.
    Check({
        {"get 1|jet|ret a|ret b", "text a"},
        {"jef 1|ret a|ret b", "text b"},
        {"jet 1 yes|ret a|yes:|ret b", "text b"},
        {"jef \"\" yes|ret a|yes:|ret b", "text b"},
        {"get 0|rjet yes|ret a|yes:|ret b", "text a"},
        {"get 0|rjef yes|ret a|yes:|ret b", "text b"},
        {"get 0|if|ret a|else|ret b|endIf", "text b"},
        {"ifNot $undefined|ret a|endIf|ret b", "text a"},
        {"if 1|set $s a|elseif 1|set $s b|else|set $s c|endIf|ret $s", "text a"},
        {"get 5|if \"$reg\" > 2+2|ret a|endIf|ret b", "text a"},
        {"get 5|if 0|ret 1|endIf", "int32 5"},  // jumps past the last line
        {"set $t 900|jmp $t", "!OutOfRangeException"},
    });
}

TEST_F(FlowCommands, AGuardSkipsAllThatTheNextSourceLineDoes) {
    // A skipped line must have no effect at all, even if it calculates, reads a property or stores
    // a result. In the fourth script `sub 9 $reg` would change $reg, which has to remain 3. In the
    // last one the skipped line is a guard itself, so `ret no` runs unguarded.
    Check({
        {"set $a 1|jeq $a 2|set $a $a+5|ret $a", "int32 1"},
        {"set $a 1|jeq $a 1|set $a $a+5|ret $a", "double 6"},
        {"createObj n 4 => $o|set $s x|jef 1|selfAdd $s $o.n|ret $s", "text x"},
        {"set $s x|get 3|jeq 2|sub 9 $reg|ret $reg", "int32 3"},
        {"set $s x|jef 1|.toString => $s|ret $s", "text x"},
        {"get 1|jef 1|jeq $o.n 2|ret no|ret yes", "text no"},
    });
}

// Other tools keep the elseif commands, and with them the flag that says whether an earlier branch ran.
TEST_F(FlowCommands, AnElseIfInsideAnElseRunsOneBranchOnly) {
    const auto script = MakeShared<Script>();
    script->SetLines({
        {},
        {.code = Command::get1, .operands = {Value("")}},
        {.code = Command::if1, .operands = {Value(false), Value(4)}},
        {.code = Command::else0, .operands = {Value(11)}},
        {.code = Command::if1, .operands = {Value(true), Value(6)}},
        {.code = Command::add1, .operands = {Value("a")}},
        {.code = Command::elseif1, .operands = {Value(true), Value(8), Value(8)}},
        {.code = Command::add1, .operands = {Value("b")}},
        {.code = Command::if1, .operands = {Value(false), Value(9)}},
        {.code = Command::elseifgt2, .operands = {Value(2), Value(1), Value(11), Value(11)}},
        {.code = Command::add1, .operands = {Value("c")}},
        {.code = Command::endIf0},
    });
    EXPECT_EQ(Shown(vm->runScript(script)), "text ac");
}

TEST_F(FlowCommands, Loops) {
    // `for` cuts its start to an integer, stops before its end and leaves the variable at the
    // first value that failed: 0.9 to 3 gives 0, 1, 2 and then 3. The end is calculated anew each
    // round: with $n falling from 4, $i stops at 2. An end taken from $reg isn't disturbed by the
    // body. `foreach` settles its keys at the start: the deleted b is still visited, the added c
    // isn't, and the variable ends as null, or unchanged if there were no keys.
    Check({
        {"get \"\"|loop 3|add x|endLoop", "text xxx"},
        {"get a|loop -1|add x|endLoop", "text a"},
        {"loop 2.0|endLoop", "!InvalidCastException"},
        {"get \"\"|for $i 0.9 3|add $i|endFor|add $i", "text 0123"},
        {"for $i 4 0|ret no|endFor|ret $i", "int32 4"},
        {"set $n 4|set $s \"\"|for $i 0 $n+0|selfAdd $s $i|dec $n|endFor|ret $s", "text 01"},
        {"set $s \"\"|get 3|for $i 0 $reg|selfAdd $s $i|get 0|endFor|ret $s", "text 012"},
        {"get \"\"|for $i 0 2+3|jeq $i 1|continue|jeq $i 3|break|add $i|endFor", "text 02"},
        {"get \"\"|for $i 0 2|loop|add $i|judgeForBreak|endLoop|add e|endFor", "text 0e1e"},
        {"for $i 0 3|set $i 1.5|endFor", "!InvalidCastException"},
        {"set $s \"\"|createObj a 1 b 2 => $o|foreach $k|delete $o b|set $o.c 3|selfAdd $s $k|endForEach|add $s $k",
         "text abnull"},
        {"set $k old|createObj|foreach $k|ret no|endForEach|ret $k", "text old"},
        {"set $s \"\"|createArray 7|setp 5 1|foreach $k|selfAdd $s $k|endForEach|ret $s", "text 05"},
        {"get 5|foreach $k|endForEach", "!MissingKeyException"},
        {"synfors 1", "!as3R.Error: 已淘汰，请使用普通版for"},
    });
}

TEST_F(FlowCommands, SwitchFallsThroughUntilABreak) {
    const auto on = [](const char* value) {
        return Format(
            "get \"\"|switch {0}|case 1|add a|case 2|add b|break|case $null|add n|break|default|add d|endSwitch",
            value);
    };
    // 1 enters at its case and falls through into the next, up to the break. 2.7 counts as 2, but
    // the text "2" matches no number and takes the default. Without a match or a default nothing
    // runs and $reg keeps x.
    Check({
        {on("1").c_str(), "text ab"},
        {on("2.7").c_str(), "text b"},
        {on("\"2\"").c_str(), "text d"},
        {on("$null").c_str(), "text n"},
        {"get x|switch|case y|ret no|endSwitch", "text x"},
    });
}

TEST_F(FlowCommands, FunctionsShareTheCallersVariables) {
    // In the second script f swaps its arguments: both are read before either is stored, so the
    // inner call gets 2 and 1 and returns 1. `superRet` leaves two levels: from g it also ends f,
    // so the script goes on to `ret outer`; from f it ends the script itself. After `pushStack` a
    // change of $a no longer reaches the caller.
    Check({
        {"call f 7 2|add 1|ret|f:$a: $b|ret $a-$b", "double 6"},
        {"call f 1 2|ret|f:$a: $b|jeq $a 2|ret $b|call f $b $a|ret", "int32 1"},
        {"set $name f|call $name 4|ret|f:$a:|ret $a", "int32 4"},
        {"callLabel missing", "!MissingKeyException"},
        {"call f|ret outer|f:|call g|ret middle|g:|superRet inner", "text outer"},
        {"call f|ret outer|f:|superRet inner", "text inner"},
        {"set $a 1|call f|ret $a|f:|pushStack|set $a 2|ret", "int32 1"},
        {"set $n 0|call f|ret $n|f:|inc $n|jlt $n 5000|call f|ret", "int32 5000"},
    });
}

TEST_F(FlowCommands, ATryBlockLogsOneErrorAndGoesOn) {
    // Here a throw is logged and the body goes on with its next line, so the first script gives a,
    // b, d and skips the catch block. A third label runs at the moment of the error, hence f
    // before b, and not at all without one. A second throw in the same body gets out. The long
    // loop checks that finished try blocks leave nothing behind that adds up.
    Check({
        {"get \"\"|try $e body catch|add d|ret|body:|add a|throw oops|add b|ret|catch:|add c|ret", "text abd"},
        {"get \"\"|try $e body catch last|ret|body:|throw oops|add b|ret|catch:|add c|ret|last:|add f|ret", "text fb"},
        {"get \"\"|try $e body catch last|ret|body:|add b|ret|catch:|ret|last:|add f|ret", "text b"},
        {"try $e body body|ret|body:|throw one|throw two|ret", "!as3R.Error: two"},
        {"try $e body body|ret|body:|throw 5|ret", "!InvalidCastException"},
        {"new as3R.Error made|throw $reg", "!as3R.Error: made"},
        {"for $i 0 20000|try $e body body|endFor|ret $i|body:|ret", "int32 20000"},
    });
    // The first error alone accounts for these two lines, a report and then its message.
    ASSERT_GE(log.size(), 2u);
    EXPECT_THAT(log[0], testing::StartsWith("GSVM_ERROR_REPORT::main/undefined P"));
    EXPECT_THAT(log[1], testing::StartsWith("Tarnwick(R)::发生致命错误：oops"));
}

TEST_F(FlowCommands, CatchBlocksRunInStrongDebugMode) {
    as3r::TZKRLogDebugger::strongDebugMode = true;
    // In this mode the catch block runs at the throw and the body then resumes, so c comes before
    // b. An error thrown by the catch block itself isn't caught again.
    Check({
        {"get \"\"|try $e body catch|add d|ret|body:|throw oops|add b|ret|catch:|add c|ret", "text cbd"},
        {"try $e body catch catch|ret|body:|throw oops|ret|catch:|ret $e.message", "text oops"},
        {"try $e body catch|ret|body:|throw one|ret|catch:|throw two", "!as3R.Error: two"},
    });
    EXPECT_THAT(Run("try $e body catch|ret|body:|throw oops||ret|catch:|ret $e"),
                testing::StartsWith("text P4L6 oops\r\n"));
    // The position that opens the text of $e also stays in the machine.
    EXPECT_EQ(vm->errorMessage, "P4L6");
}

TEST_F(FlowCommands, EndlessRecursionIsAnErrorAndLeavesTheMachineUsable) {
    // Four ways for f to start itself again: a call, a try block, a sub-thread and a callback.
    for (const char* endless : {"f:|call f", "f:|try $e f f", "f:|subThread f", "f:|callback f|apply"}) {
        EXPECT_THAT(Run(endless), testing::StartsWith("!OverflowException: line ")) << endless;
        // The same machine then has to run a normal function, so the depth reached before must not
        // linger.
        EXPECT_EQ(Run("call f 1|ret|f:$a:|ret $a", {.callAsFunction = true}), "int32 1") << endless;
    }
}

TEST_F(FlowCommands, DeeplyNestedDataDoesNotOverflowTheStack) {
    // Each round wraps $reg in an array and that in an object, 400,000 levels in the end. Code
    // that recursed once per level could run out of stack; the exact length doesn't matter here.
    EXPECT_THAT(Run("loop 200000|createArray $reg|createObj a $reg|endLoop|parseString|getp Length"),
                testing::StartsWith("int32 "));
}

}  // namespace
}  // namespace rail::gs
