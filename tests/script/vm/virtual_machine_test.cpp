/*
 * Exercises the virtual machine from the host's side: what it refuses, how it pauses, resumes and
 * ends, what it shares with other machines and scripts, and what it reports about errors. A test
 * compiles a short source, runs it and compares the register, the result or the log as text.
 * Running returns when the script ends or stops at a pause, and the test then drives it on with
 * calls such as resume or shut. Several tests reuse one machine on purpose, since its script and
 * variables outlast a run.
 */
#include <thread>

#include "script/access/typed_closures.h"
#include "script/dynamic/script_error.h"
#include "script/vm/debugger.h"
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

using ScriptMachine = ScriptTest;
using testing::ElementsAre;
using testing::StartsWith;

TEST_F(ScriptMachine, RefusesWhatItCannotRun) {
    const Shared<Script> script = Compile("ret 1");
    const auto run = [&](const Value& start) { return Outcome([&] { return vm->runScript(script, {.ptr = start}); }); };
    // A version packs three numbers with three digits for each of the last two: 4001999 is
    // 4.1.999. A machine of 4.2.5 refuses that but accepts 4002000, which is 4.2.0, so an older
    // last number does no harm.
    script->version = 4001999;
    EXPECT_EQ(run(1), "!as3R.Error: GSVM版本4.2.5无法执行较老版本脚本4.1.999");
    script->version = 4002000;
    EXPECT_EQ(run(1), "int32 1");
    EXPECT_EQ(run("nowhere"), "!as3R.Error: GSVirtualMachine::找不到代码开始标签nowhere");
    EXPECT_EQ(Run("nop|popStack"), "!as3R.Error: GSVM未注册对应#2 code=189的回调");
    // The script with the unregistered command was refused before it replaced the one the machine
    // already held.
    EXPECT_EQ(vm->script(), script);
}

TEST_F(ScriptMachine, TheHostPassesVariablesArgumentsAndThis) {
    // No script is loaded yet, so the value has to wait for the next run. A name without the
    // leading `$` is refused.
    vm->setMem("$given", "g");
    EXPECT_THROW(vm->setMem("plain", 1), as3r::Error);
    const Value arguments[] = {"a", "b"};
    // Parameters count from 0, so this joins "g", "b" and "t".
    EXPECT_EQ(Run("add $given $__param1 $this", {.thisObj = "t", .args = arguments}), "text gbt");
    EXPECT_EQ(Shown(vm->getMem("$__param0")), "text a");  // made at run time

    // A value set now doesn't touch the variable of the finished run. The next run picks it up,
    // and running without a script repeats the held one with the earlier arguments: "later", "b"
    // and the new "!".
    vm->setMem("$given", "later");
    EXPECT_EQ(Shown(vm->getMem("$given")), "text g");
    EXPECT_EQ(Shown(vm->runScript({}, {.thisObj = "!"})), "text laterb!");
}

TEST_F(ScriptMachine, VariablesThatTwoMachinesAddToOneScriptGetDifferentSlots) {
    const Shared<Script> script = Compile("pause");
    GSVirtualMachine other;
    vm->runScript(script);
    other.runScript(script);
    // None of these names occurs in the source, so a slot has to be added to the shared script. If
    // the other machine's `$first` took the slot of its `$second`, the 3 would overwrite the 2
    // checked below.
    vm->setMem("$first", 1);
    other.setMem("$second", 2);
    other.setMem("$first", 3);
    // With false, an unknown name gets no variable, so reading it gives null.
    other.setMem("$ignored", 4, false);
    EXPECT_EQ(Shown(other.getMem("$second")), "int32 2");
    EXPECT_EQ(Shown(other.getMem("$ignored")), "null");
}

TEST_F(ScriptMachine, PausesUntilResumedAndThenCallsTheEndCallbackOnce) {
    std::vector<std::string> ends;
    vm->setEndCallback(
        MakeShared<as3r::ActionClosure2<GSVirtualMachine*, Value>>(
            nullptr, "end",
            [&](GSVirtualMachine* ended, Value args) { ends.push_back(Shown(ended->reg) + Shown(args)); }),
        "given");
    // The guarded body returns "a" before the pause. The first resume adds "b" and stops at `bp`,
    // the second adds "c" and reaches the end, where the callback sees "abc". The later shut must
    // not report a second end.
    EXPECT_EQ(Run("try $e body body|pause|add b|bp|add c|ret|body:|get a|ret"), "text a");
    EXPECT_TRUE(vm->running() && vm->isPaused());
    vm->resume();
    EXPECT_EQ(Shown(vm->reg), "text ab");
    vm->resume();
    vm->shut();
    EXPECT_THAT(ends, ElementsAre("text abctext given"));
}

TEST_F(ScriptMachine, ADriverWakesASleepingScriptAfterItsTicks) {
    bool isOn = false;
    vm->setProcessDrivers([&](GSVirtualMachine&) { isOn = true; }, [&](GSVirtualMachine&) { isOn = false; });
    Run("sleep -3|sleep 3.7|ret woke");
    int ticks = 0;
    // The loop plays the driver while the machine asks for ticks. Three ticks in total mean that
    // 3.7 is cut to 3 and that the negative sleep costs none. The limit of 10 ends the test if the
    // script doesn't wake.
    for (; isOn && ticks < 10; ++ticks) vm->OEFEfficientShell();
    EXPECT_EQ(ticks, 3);
    EXPECT_EQ(Shown(vm->reg), "text woke");
}

TEST_F(ScriptMachine, AGuardedPassLogsOnlyScriptErrors) {
    Run("pause|throw oops|inc $none");
    vm->resume();
    EXPECT_THAT(log, ElementsAre(StartsWith("GSVM_ERROR_REPORT::"), StartsWith("Tarnwick(R)::发生致命错误：oops")));
    EXPECT_THROW(vm->quickReboot(3), NullReferenceException);
}

TEST_F(ScriptMachine, ACommandMayClearDestroyOrDropTheMachineThatRunsIt) {
    // This takes away the fixture's reference while the command is running, so the machine must be
    // kept alive by its own run.
    cpu->AddExtension("drop", [&](Arguments) { return std::exchange(vm, nullptr); });
    for (const char* command : {"getVM|.clear", "getVM|.destroy", "getVM|.setScript $null", "drop|getVM|.shut"}) {
        vm = MakeShared<GSVirtualMachine>(cpu);
        // The reference is taken beforehand because `vm` is null once `drop` has run.
        GSVirtualMachine& machine = *vm;
        // The command runs inside a called function. Had the run gone on in any of the four cases,
        // `throw reached` would show up as an error instead of null.
        EXPECT_EQ(Outcome([&] { return machine.runScript(Compile(Format("call f|f:|{0}|throw reached", command))); }),
                  "null")
            << command;
    }
}

TEST_F(ScriptMachine, ClearingReleasesWhatRunsLeftBehind) {
    Shared<ValueList> object = MakeShared<ValueList>();
    const Ref<ValueList> watched(object.Get());
    // Leaves as much behind as it can: an object that refers to itself and holds `$this`, a used
    // operand, an open call and a pause.
    Run("createObj held $this => $o|set $o.self $o|add $o.self.held 1|call f|f:|pause", {.thisObj = object});
    // From here on only the machine's leftovers keep the object alive, so the watched reference
    // empties only if clear also breaks the cycle.
    object = nullptr;
    vm->clear();
    EXPECT_FALSE(watched);
    EXPECT_EQ(Run("ret $anything"), "null");
}

TEST_F(ScriptMachine, TheHostCallsScriptFunctionsThroughShells) {
    const Value function =
        vm->runScript(Compile("callback f 2|ret|f:|add $this $__param0 $__param1|ret"), {.thisObj = "t"});
    // The shell must still run its own script with its own `$this`, although the machine has moved
    // on to another.
    Run("ret another");
    const Value arguments[] = {1};
    // The shell declares two parameters but gets one argument, so the second reads as undefined.
    EXPECT_EQ(Shown(function.GetCallable()->Call(arguments)), "text t1undefined");
    vm->destroy();
    EXPECT_EQ(Shown(function.GetCallable()->Call(arguments)), "bool True");
}

// The caller's remaining lines run inside the call, so the host gets the result of the whole script.
TEST_F(ScriptMachine, AShellOfAnotherScriptReturnsIntoTheCallersScript) {
    const Value function = vm->runScript(Compile("callback f|ret|f:|set $x 100|ret 7"));
    Value received;
    cpu->AddExtension("callIt", [&](Arguments) { return received = function.GetCallable()->Call({}); });
    // f returns 7 and the caller's `add $mine` then makes it 8. If `$x` of the other script shared
    // a slot with `$mine`, the sum would be 107.
    EXPECT_EQ(Run("set $mine 1|callIt|add $mine"), "int32 8");
    EXPECT_EQ(Shown(received), "int32 8");
}

TEST_F(ScriptMachine, SubMachinesShareVariablesOnRequestAndStayWhileTheySleep) {
    // The first sub-machine shares `$n` and makes it 2. The second works on its own variables, or
    // the result would be 3. The third is asleep when the script returns.
    EXPECT_EQ(Run("set $n 1|subThread up|subThread up $false|subThread nap|ret $n|up:|add $n 1 => $n|ret|nap:|sleep 5"),
              "int32 2");
    ASSERT_EQ(vm->subThreadVMs().Size(), 1u);
    // Sub-machines are numbered from 0, so the third is main_2. Holding it here allows a look at
    // it after the tree has let it go.
    const Shared<GSVirtualMachine> sleeper = vm->subThreadVMs().Get("main_2");
    vm->shutTree();
    EXPECT_FALSE(sleeper->running());
    EXPECT_TRUE(vm->subThreadVMs().IsEmpty());
}

TEST_F(ScriptMachine, SuperCallsRunTheExtendedScript) {
    const Shared<Script> child = Compile("super greet 7|add c");
    EXPECT_THROW(vm->runScript(child), NullReferenceException);
    // The super call starts at the label, so the parent's `ret no` isn't reached. "t" and 7 give
    // "t7", and the child then adds "c".
    vm->extendFromScript(Compile("ret no|greet:|add $this $__param0"));
    EXPECT_EQ(Shown(vm->runScript(child, {.thisObj = "t"})), "text t7c");
}

TEST_F(ScriptMachine, APatchedCommandAppliesToThisMachineOnly) {
    const Shared<Script> script = Compile("add 1 2");
    // The patch writes the register itself: 1 * 10 + 2 = 12. The second machine runs the same
    // script object and still gets 3.
    vm->addTempFunctionPatch(Command::add2, MakeShared<as3r::ActionClosure2<int, int>>(
                                                nullptr, "patch", [&](int a, int b) { vm->reg = a * 10 + b; }));
    EXPECT_EQ(Shown(vm->runScript(script)), "int32 12");
    EXPECT_EQ(Shown(GSVirtualMachine().runScript(script)), "int32 3");
}

TEST_F(ScriptMachine, MachinesOnSeveralThreadsShareOneScript) {
    // `randomInt 1` leaves 0 in the register, so each pass adds just `$o.k`, which is 1 on one
    // thread and 2 on the other. Intermediate values kept in the shared script would mix the two
    // sums.
    const Shared<Script> script =
        Compile("createObj k $this => $o|set $s 0|loop 20000|randomInt 1|selfAdd $s $o.k+$reg|endLoop|ret $s");
    std::string results[2];
    const auto run = [&](int index) {
        results[index] = Shown(GSVirtualMachine().runScript(script, {.thisObj = index + 1}));
    };
    std::jthread other(run, 1);
    run(0);
    // The thread would otherwise be joined only at the end of the scope, after the results are
    // read.
    other.join();
    EXPECT_THAT(results, ElementsAre("int32 20000", "int32 40000"));
}

TEST_F(ScriptMachine, TheErrorReportShowsThePathAndTheVariables) {
    // The throw compiles to two instructions, the sum and the throw itself, so P3 and P4 both show
    // L4. The comment line yields none, and the pointer already stands on P5.
    const Shared<Script> script =
        GSAssemblerLite().assemble("set $t \"two\\nlines and more\"\n  createArray => $list\n// note\nthrow $t+$t\nnop",
                                   {.keepSourceCode = true}, "demo");
    script->sourceCRC = 5;
    vm->setDebugLogCap(20);
    EXPECT_THROW(vm->runScript(script), as3r::Error);
    // One character over the cap of 20, so the report cuts it and appends two dots.
    vm->reg = "123456789012345678901";
    EXPECT_EQ(vm->GenerateErrorReport(),
              "GSVM_ERROR_REPORT::main/demo P5L5#5||\n"
              ">P1L1 \tset $t \"two\\nlines and more\"\n>P2L2 \tcreateArray => $list\n>P3L4 \tthrow $t+$t\n>P4L4 "
              "\tthrow $t+$t\n"
              "\n=====变量值=====\n[寄存器] = 12345678901234567890..\n[thisObj对象(不一定等于$this)] = undefined\n"
              "[v0($t)] = \"two\\nlines a\n[v1($list)] = [Object as3R.AS3Array]\n");
    EXPECT_EQ(vm->GenerateErrorReport(4), "GSVM_ERROR_REPORT::main..");
    EXPECT_EQ(vm->getDebugContext(),
              "出错后指针P5 L4 nop\n如前一步不是跳转那么问题出现在上一有内容行：\nL3 throw $t+$t");
    EXPECT_EQ(GSVirtualMachine().GenerateErrorReport(), "GSVM_ERROR_REPORT::P1L-1生成错误报告失败");
}

TEST_F(ScriptMachine, TheDebuggerTracesOperandsRegisterAndJumps) {
    // One source line can become several instructions: `$o.p` is read first and its 7 is injected
    // into the comparison after it. The jump to `done` counts as no jump because its target is the
    // very next instruction.
    GSVirtualMachineTheDebugger().runScript(
        Compile("createObj p 7 => $o|if $o.p > 5|jmp done|endIf|done:|div $o $reg+1 => $x"));
    EXPECT_THAT(log, testing::ElementsAreArray({
                         "##----GSVM[main]::runScript(null/1)",
                         "#1\tL1>\tcreateObjAndSetN ([0]$o) \"p\" 7 ",
                         "\t\t\t//reg变化[undefined]=>[(p, 7)]",
                         "#2\tL2>\tprocessRecParam3 计算([0]$o=(p, 7)).p，注入下一行(#3L2)位置[0]",
                         "#3\tL2>\tifgt2 (#2注入=7) 5 (如失败跳到#5L6(done)) ",
                         "\t\t\t//并没有跳转，顺序执行",
                         "#4\tL3>\tgoto1 (跳转#5L6(done)) ",
                         "\t\t\t//并没有跳转，顺序执行",
                         "#5\tL6>\tcalculateParam4 下一行(#6L6)位置[2]计算下一行(#6L6)位置[2]：($reg=(p, 7)),1,+,",
                         "#6\tL6>\tdevAndSet3 ([1]$x) ([0]$o=(p, 7)) (#5注入=\"(p, 7)1\") ",
                         "\t\t\t//reg变化[(p, 7)]=>[NaN]",
                         "#7\tL0>\tend0 ",
                     }));
    log.clear();
    GSVirtualMachineTheDebugger().runScript(Compile("jmp done|nop|done:|ret"));
    EXPECT_THAT(log, testing::Contains("\t\t\t//跳转到#3L4(done)"));
}

}  // namespace
}  // namespace rail::gs
