/*
 * Runs small tables of logic rows and checks their results, their errors and the way a run ends.
 * The helpers write rows as XML, Load registers them and produces the first one's node, and Run
 * executes that node as a root run with its own LogicContext. From there rows apply one another by
 * id, through sequences or through scripts on a virtual machine. A run may end at once or, when a
 * script pauses, only after its machine is resumed, so tests look both at the returned value and
 * at the texts that onEnd puts into ends. Expressions are also tested alone, on the plain context.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>

#include "base/value/conversion.h"
#include "core/frame/oef.h"
#include "engine/log/log.h"
#include "records/item_ca.h"
#include "records/logic_ca.h"
#include "records/tables.h"
#include "script/logic/logic_base.h"
#include "script/logic/logic_cpu.h"
#include "script/logic/logic_manager.h"
#include "script/vm/virtual_machine.h"
#include "tests/damage.h"
#include "tests/data/sample_tables.h"

namespace rail::logic {
namespace {

using testing::HasSubstr;

// CDATA lets expressions use < and && unescaped. The text itself must not contain the end mark of
// a CDATA section.
std::string Cell(const std::string& column, const std::string& text) {
    return "<" + column + "><![CDATA[" + text + "]]></" + column + ">";
}
// One step of a sequence. The expression is its param0, and more holds further cells such as
// logic, label or returnTo.
std::string Step(const std::string& expression, const std::string& more = "") {
    return "<_item>" + Cell("param0", expression) + more + "</_item>";
}
// Refers to a row by its place in the list given to Load: Sub(2) is 60000002, the second row.
std::string Sub(int row) { return Cell("logic", std::to_string(60000000 + row)); }
std::string Pattern(const std::string& text) { return "<mod>表达式</mod>" + Cell("pattern", text); }
std::string Sequence(const std::string& steps) { return "<mod>顺序执行</mod><logics>" + steps + "</logics>"; }
std::string RawScript(const std::string& text) { return "<mod>执行GS脚本</mod>" + Cell("script", "main:\n" + text); }

// Gives fixed text when nothing is thrown, so that a HasSubstr check then fails with a readable
// message. Exceptions of other types pass through and fail the test.
template <class Action>
std::string MessageOf(const Action& action) {
    try {
        action();
    } catch (const Exception& error) {
        return error.Message();
    }
    return "no error";
}

// Gives the tests a fresh manager, a context with a few variables and the loading and running
// helpers. The bus is one instance for the whole program, so what is registered there isn't
// private to a test.
class LogicTest : public testing::Test, protected SampleTables {
protected:
    LogicTest() {
        bus.RegManager(Make<LogicManager>());
        const auto coach = MakeShared<as3r::AS3DynamicObject>();
        coach->Add("seats", 40);
        coach->Add("riders", MakeShared<ValueList>(std::vector<Value>{"Ann", "Bo"}));
        plain->SetLocal("$coach", coach);
    }

    // The rows get the ids 60000001 and up. Returns the first one's node.
    LogicBase& Load(std::initializer_list<std::string> rows) {
        std::string xml;
        int id = 60000000;
        // Ids follow the order of the rows, and scripts and Sub rely on that. A later Load starts
        // at 60000001 again and its rows take the place of the earlier ones.
        for (const std::string& row : rows) xml += Format("<a id='{0}' idCN='r{0}'>{1}</a>", ++id, row);
        return *Register("LogicFactory", tables::LogicFactory, xml).Produce<LogicBase>(60000001);
    }
    std::string Run(LogicBase& node, std::vector<String> parameters = {}, const Shared<LogicCpu>& cpu = nullptr) {
        // Called when the run has ended, which may be long after ExecuteAsRootLogic has returned.
        // It captures the fixture, so it must not outlive the test.
        const auto onEnd = [this](const Value&, const Value& result) { ends.push_back(TextOf(result).Str()); };
        return TextOf(node.ExecuteAsRootLogic(cpu, parameters, onEnd)).Str();
    }
    LogicManager& Manager() { return bus.Get<LogicManager>(); }

    CBus& bus = CBus::Instance();
    Shared<LogicContext> plain = MakeShared<LogicContext>(nullptr, nullptr);
    std::vector<std::string> ends;
};

TEST_F(LogicTest, ExpressionsGiveValuesOfTheRightKind) {
    plain->reg = 5;
    // A lone 5 is a double, and a bare true stays text until a type asks for a bool. Conversion to
    // int rounds halves to the even neighbour, so 2.5 gives 2 and 3.5 gives 4. The remainder takes
    // the sign of the left side: -7 % 3 is -1.
    const struct {
        const char* text;
        Value result;
        // Null asks for the result as it is, without a conversion.
        const char* type = nullptr;
    } cases[] = {
        {"1+2*3", 7},
        {"(1+2)*3", 9},
        {"7/2", 3.5},
        {"-7%3", -1},
        {"5", 5.0},
        {"-1", -1},
        {"2*-$reg", -10},
        {"true", "true"},
        {"'a'+null", "anull"},
        {"$reg > 3 && $reg < 10", true},
        {"null == 0 && 1 == 1.0 && 1 ~= '1'", true},
        {"!$missing", true},
        {"$coach.seats + 2", 42},
        {"$coach.riders[2-1]", "Bo"},
        {"'Ann' in $coach.riders && seats in $coach && 'x' in 'xyz' && !(1 in 2)", true},
        {"Eval('2*3', 'string') + 1", "61"},
        {"$this.Eval('2*3') + 1", 7},
        {"2.5", 2, "int"},
        {"3.5", 4, "int"},
        {"$null", "null", "string"},
        {"TRUE", true, "bool"},
    };
    for (const auto& c : cases) EXPECT_EQ(plain->Eval(c.text, c.type), c.result) << c.text;
}

TEST_F(LogicTest, BadExpressionsSayWhatIsWrong) {
    // The text evaluates itself, so only a limit on nesting can stop it.
    plain->SetLocal("$again", "Eval($again)");
    const std::pair<const char*, const char*> cases[] = {
        {"1 === 1", "计算公式1 === 1发生错误，不支持赋值符号"},
        {"1 << 1", "尚未支持运算符号\"<<\""},
        {"(1", "尚未支持运算符号\"(\""},
        {"1)", "括号不对称"},
        {"a]", "中括号不对称"},
        {"1 2", "堆栈深度2"},
        {"1 +", "请检查表达式"},
        {"1 % 0", "remainder by zero"},
        {"$param0", "0 parameters"},
        {"1 is 2", "not a class"},
        {"Eval($again)", "nested more than"},
    };
    for (const auto& c : cases) EXPECT_THAT(MessageOf([&] { plain->Eval(c.first); }), HasSubstr(c.second));
}

// Parameters are themselves expressions, evaluated before the row sees them: "1+1" and "4"
// multiply to 8. The Lua row shows that a value with quotes and a line break reaches the script as
// a value and isn't run, and that $param10 isn't taken for $param1 followed by 0.
TEST_F(LogicTest, EachKindDoesItsWork) {
    const struct {
        std::string row;
        std::vector<String> parameters;
        const char* result;
    } cases[] = {
        {"<mod>基础逻辑</mod>", {}, ""},
        {Pattern("$param0 * $param1"), {"1+1", "4"}, "8"},
        {"<mod>获得类</mod>" + Cell("pattern", "Logic$param0"), {"Nowhere"}, ""},
        {"<mod>调用方法</mod>" + Cell("pattern", "$this") + Cell("callee", "Eval") + "<parameters><_item>" +
             Cell("paramType", "string") + Cell("paramPattern", "$param0 + '*2'") + "</_item></parameters>",
         {"21"},
         "42"},
        {"<mod>执行LUA脚本</mod>" + Cell("script", "return $param0 .. $param1 .. '$param10'"),
         {"\" .. error() .. \"\n", "\\"},
         "\" .. error() .. \"\n\\$param10"},
        {RawScript("ret $__param0+$__param1"), {"1+1", "3*1"}, "5"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Run(Load({c.row}), c.parameters), c.result) << c.row;
        // Proves that the run ended exactly once with the value it returned, and empties the list
        // for the next case.
        EXPECT_EQ(std::exchange(ends, {}), std::vector<std::string>{c.result});
    }
}

TEST_F(LogicTest, ASequenceLoopsBranchesAndPassesParameters) {
    // The second step adds the run's parameter to $sum and the third jumps back to it while $sum
    // is below 10. With 4 the sum goes 0, 4, 8, 12 and the loop ends, while 11 passes in one
    // round. The later steps store a class and set isDebug, which the last step prints.
    LogicBase& node = Load({
        Sequence(Step("0*1", Cell("returnTo", "$sum")) +
                 Step("$sum", Sub(2) + Cell("param1", "$param0") + Cell("label", "more") + Cell("returnTo", "$sum")) +
                 Step("", Sub(3)) + Step("Context", Sub(4) + Cell("returnTo", "$class")) + Step("", Sub(5)) +
                 Step("$sum + ' ' + ($this is $class) + ' ' + $this.isDebug")),
        Pattern("$param0 + $param1"),
        "<mod>条件执行</mod>" + Cell("pattern", "$sum < 10") + Cell("pattern2", "=> more"),
        "<mod>获得类</mod>" + Cell("pattern", "Logic$param0"),
        "<mod>赋值</mod>" + Cell("pattern", "$this") + Cell("callee", "isDebug") + Cell("pattern2", "$true"),
    });
    EXPECT_EQ(Run(node, {"4*1"}), "12 True True");
    EXPECT_EQ(Run(node, {"11*1"}), "11 True True");
    // The jump to end skips the second step, whose expression would throw.
    EXPECT_EQ(Run(Load({Sequence(Step("=> end") + Step("1)"))})), "end");
    // The runs above stored $sum, yet here it is empty.
    EXPECT_EQ(Run(Load({Pattern("$sum")})), "") << "a pooled machine keeps no variables";
}

TEST_F(LogicTest, ASequenceThatRunsItselfKeepsItsPosition) {
    // The sequence in row 2 runs with 1, and its second step makes a script run the same sequence
    // with 0. That inner run jumps to its end at once. If the two shared a position, the outer one
    // would miss its last step.
    LogicBase& node = Load({
        RawScript("pushParam \"1*1\"\napplyProduction 60000002\nret $reg"),
        Sequence(Step("$param0", Sub(3)) + Step("", Sub(4)) + Step("'last step'")),
        "<mod>条件执行</mod>" + Cell("pattern", "$param0 == 0") + Cell("pattern2", "=> end"),
        RawScript("pushParam \"0*1\"\napplyProduction 60000002\nret $reg"),
    });
    EXPECT_EQ(Run(node), "last step");
}

TEST_F(LogicTest, ASequenceThatThrewTakesNoMoreJumps) {
    LogicBase& node = Load({Sequence(Step("1 % 0", Cell("label", "inside")))});
    // Runs straight on the plain context, without a root run around it, so that the context can be
    // examined after the exception.
    EXPECT_THROW(node.ExecuteInner(*plain, {}), Exception);
    // The label belongs to the sequence that failed. Finding it now would mean that the context
    // still held on to that sequence.
    EXPECT_TRUE(plain->Jump("inside").IsNull());
}

TEST_F(LogicTest, AFailedRunGivesItsMachinesBack) {
    // Four ways to fail: a step that jumps to itself, a row that runs itself, a script that throws
    // and a script that applies its own row.
    const std::pair<std::string, const char*> cases[] = {
        {Sequence(Step("=> again", Cell("label", "again"))), "出现死循环，当前指针位置0"},
        {Sequence(Step("", Sub(1))), "nested more than"},
        {RawScript("throw boom"), "boom"},
        {RawScript("applyProduction 60000001"), "nested more than"},
    };
    for (const auto& c : cases) {
        LogicBase& node = Load({c.first});
        EXPECT_THAT(MessageOf([&] { Run(node); }), HasSubstr(c.second));
        // A failed run has to be closed like a finished one and hand its machine back, or machines
        // would be lost with each error.
        EXPECT_TRUE(node.context->destroied);
        EXPECT_GT(Manager().IdleMachineCount(), 0u);
    }
    // onEnd is for runs that succeed. The failed ones above reached the caller only as exceptions.
    EXPECT_TRUE(ends.empty());
    EXPECT_EQ(Run(Load({RawScript("ret 3")})), "3");
}

TEST_F(LogicTest, OnApplySplitsItsArgumentAndReportsErrors) {
    LogicBase& node = Load({Pattern("$param0 % $param1")});
    std::string failure;
    const auto onError = [&](const Value&, const Exception& error) { failure = error.Message(); };
    // The text is split at the comma and both parts are evaluated, so this is 7 % 4 = 3.
    EXPECT_EQ(node.OnApply({}, "7*1,4*1", {}, {}, onError), Value(3));
    // Without an argument $param0 can't be read. The error goes to onError and isn't thrown here.
    node.OnApply({}, {}, {}, {}, onError);
    EXPECT_THAT(failure, HasSubstr("$param0"));
}

TEST_F(LogicTest, AWaitingScriptEndsItsRunWhenItEnds) {
    const std::string waits = "pause\nret 7";
    for (const bool isRaw : {true, false}) {
        LogicBase& node =
            Load({(isRaw ? RawScript(waits) : "<mod>逻辑脚本</mod>") + "<autoRecycle>True</autoRecycle>"});
        // This kind of row takes its script from the debug_scriptCache column, which is filled
        // after loading.
        if (!isRaw) node.ca().SetValue("debug_scriptCache", "main:\n" + waits);
        Run(node);
        // Keeps the context alive on its own, because the node is recycled as soon as the run
        // ends.
        const Shared<LogicContext> run = node.context;
        // Run has returned, but the script is paused, so no end may have been reported yet.
        ASSERT_TRUE(run->asyn && ends.empty());
        run->gsvm()->resume();
        EXPECT_EQ(std::exchange(ends, {}), std::vector<std::string>{"7"});
        EXPECT_TRUE(run->destroied && node.isRecycled);
    }
}

TEST_F(LogicTest, AScriptThatFailsAfterItsWaitEndsItsRun) {
    const std::string fails = "pause\nthrow boom";
    for (const bool isRaw : {true, false}) {
        LogicBase& node = Load({isRaw ? RawScript(fails) : "<mod>逻辑脚本</mod>"});
        if (!isRaw) node.ca().SetValue("debug_scriptCache", "main:\n" + fails);
        std::string failure;
        const auto onError = [&](const Value&, const Exception& error) { failure = error.Message(); };
        node.ExecuteAsRootLogic(nullptr, {}, {}, {}, onError);
        const Shared<LogicContext> run = node.context;
        // The script throws while it is being resumed. The exception must go to onError, as one
        // that escaped here would fail the test.
        run->gsvm()->resume();
        EXPECT_THAT(failure, HasSubstr("boom"));
        EXPECT_TRUE(run->destroied);
    }
}

TEST_F(LogicTest, AWaitingScriptOfARowThatAScriptAppliedEndsTheWholeRun) {
    LogicBase& node = Load({"<mod>逻辑脚本</mod>", "<mod>逻辑脚本</mod>"});
    // The outer script needs the inner result, so it can't go on while the inner one is paused.
    // One resume lets the inner script return 7 and the outer one add 1, and only the outer result
    // is reported.
    node.ca().SetValue("debug_scriptCache", "main:\napplyProduction 60000002 => $inner\nret $inner+1");
    bus.GetCA(60000002)->SetValue("debug_scriptCache", "main:\npause\nret 7");
    Run(node);
    const Shared<LogicContext> run = node.context;
    run->gsvm()->resume();
    EXPECT_EQ(ends, std::vector<std::string>{"8"});
    EXPECT_TRUE(run->destroied);
}

// A script that was started on the run's own machine, or on one for itself, and whose waits end first or last.
TEST_F(LogicTest, ASequenceGoesOnWhileItsScriptsWaitAndEndsWithTheLast) {
    const std::string waits = "wait\nwait\nret ";
    struct Case {
        bool isFirstRaw, isSecondRaw, isNewestAnsweredFirst;
        std::string second, result;
    };
    // Here the second script doesn't wait, so the first is the last to end and gives the result.
    std::vector<Case> cases{{false, false, false, "ret 2", "1"}};
    for (const bool isFirstRaw : {false, true}) {
        for (const bool isSecondRaw : {false, true}) {
            // Answered in order, the scripts take turns and the second ends last, giving 2.
            // Answered newest first, the second gets through both of its waits before the first
            // goes on, giving 1.
            cases.push_back({isFirstRaw, isSecondRaw, false, waits + "2", "2"});
            cases.push_back({isFirstRaw, isSecondRaw, true, waits + "2", "1"});
        }
    }
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1} {2}", c.isFirstRaw, c.isSecondRaw, c.isNewestAnsweredFirst));
        const auto kind = [](bool isRaw) {
            return std::string(isRaw ? "<mod>执行GS脚本</mod>" : "<mod>逻辑脚本</mod>");
        };
        LogicBase& node = Load(
            {Sequence(Step("", Sub(2)) + Step("", Sub(3)) + Step("", Sub(4))), kind(c.isFirstRaw), kind(c.isSecondRaw),
             "<mod>赋值</mod>" + Cell("pattern", "$this") + Cell("callee", "isDebug") + Cell("pattern2", "$true")});
        bus.GetCA(60000002)->SetValue("debug_scriptCache", "main:\n" + waits + "1");
        bus.GetCA(60000003)->SetValue("debug_scriptCache", "main:\n" + c.second);
        const auto cpu = MakeShared<LogicCpu>();
        std::deque<Ref<gs::GSVirtualMachine>> waiting;
        cpu->AddExtension("wait", [&](gs::Arguments) {
            // Asks the cpu for the machine that is running right now, since a script may have been
            // started on one of its own.
            waiting.emplace_back(cpu->getVM());
            waiting.back()->pause();
            return Value();
        });
        Run(node, {}, cpu);
        const Shared<LogicContext> run = node.context;
        // The step after both scripts has already run although they are still waiting.
        EXPECT_TRUE(run->isDebug) << "the last step";
        while (!waiting.empty()) {
            EXPECT_TRUE(ends.empty() && !run->destroied) << "a script still waits";
            // Copied and taken off the queue before it is resumed, because the script's next wait
            // adds a new entry during the resume.
            const Ref<gs::GSVirtualMachine> answered = c.isNewestAnsweredFirst ? waiting.back() : waiting.front();
            c.isNewestAnsweredFirst ? waiting.pop_back() : waiting.pop_front();
            // Several machines can belong to one run, so the run is told which one goes on before
            // that one is resumed.
            run->MakeCurrent(*answered);
            answered->resume();
        }
        EXPECT_EQ(std::exchange(ends, {}), std::vector<std::string>{c.result});
        EXPECT_TRUE(run->destroied);
    }
}

TEST_F(LogicTest, AScriptGoesOnOnceAllThatItAppliedHasEnded) {
    for (const bool isCallerRaw : {false, true}) {
        const std::string own = "<mod>逻辑脚本</mod>";
        LogicBase& node = Load({isCallerRaw ? RawScript("") : own, Sequence(Step("", Sub(3)) + Step("", Sub(4))), own,
                                RawScript("wait\nmark raw")});
        const auto setScript = [&](int id, const std::string& text) {
            bus.GetCA(id)->SetValue("debug_scriptCache", "main:\n" + text);
        };
        // The caller waits once itself, so it applies the sequence from a resumed script and not
        // from the first call. It may only set its mark after both scripts in that sequence have
        // ended.
        setScript(60000001, "wait\napplyProduction 60000002\nmark caller");
        setScript(60000003, "mark start\nwait\nmark own");
        const auto cpu = MakeShared<LogicCpu>();
        std::deque<Ref<gs::GSVirtualMachine>> waiting;
        std::string marks;
        cpu->AddExtension("wait", [&](gs::Arguments) {
            waiting.emplace_back(cpu->getVM());
            waiting.back()->pause();
            return Value();
        });
        cpu->AddExtension("mark", [&](gs::Arguments args) {
            // args[1] is the word that follows the command in the script.
            marks += TextOf(args[1]).Str() + " ";
            return Value();
        });
        Run(node, {}, cpu);
        // The entry is removed after its resume. New waits join at the back, so the front is still
        // the one that was answered.
        for (; !waiting.empty(); waiting.pop_front()) {
            const Ref<gs::GSVirtualMachine> answered = waiting.front();
            answered->resume();
        }
        EXPECT_EQ(marks, "start own raw caller ");
        // The scripts that were applied on the way must not report ends of their own.
        EXPECT_EQ(std::exchange(ends, {}).size(), 1u);
    }
}

TEST_F(LogicTest, ClearingEndsWaitingRunsWithoutResumingThem) {
    LogicBase& node = Load({RawScript("pause\nthrow resumed")});
    Run(node);
    // A Ref doesn't keep the machine alive, so it can show below that Clear let go of it.
    const Ref<gs::GSVirtualMachine> machine = node.context->gsvm();
    Manager().Clear();
    // The run is closed without a report. Had the script been resumed, it would have thrown.
    EXPECT_TRUE(node.context->destroied && ends.empty());
    EXPECT_FALSE(machine);
}

TEST_F(LogicTest, ARowThatAScriptAppliesLeavesItsCallersSelectOpen) {
    // For 1, 5 and 9 the applied row opens a select of its own and returns how many of its
    // elements, here just the 2, are smaller than the parameter. The count is 0 for 1 and 1 for
    // the others, so 5 and 9 are kept, provided that closing the inner select leaves the outer one
    // open.
    const std::string caller = R"(createArray 1 5 9
        select
            pushParam $__it+""
            applyProduction 60000002
        endSelect
        set $kept $reg
        ret $kept)";
    const std::string isAboveTwo = "createArray 2\n select\n gt $__param0 $__it\n endSelect\n getp length\n ret $reg";
    EXPECT_EQ(Run(Load({RawScript(caller), RawScript(isAboveTwo)})), "5,9");
}

TEST_F(LogicTest, ASelectThatWasLeftEarlyDoesntReachTheNextScript) {
    const auto cpu = MakeShared<LogicCpu>();
    // Both scripts must run on this one machine, since the test is about what the first leaves
    // behind.
    const auto machine = MakeShared<gs::GSVirtualMachine>(cpu);
    const auto run = [&](const char* text) { return machine->runScript(LogicManager::Compile(text, "test")); };
    // Returns from inside the select, so endSelect isn't reached.
    EXPECT_EQ(run("createArray 7 8\n select\n ret $__it\n endSelect"), Value(7));
    // $__it has to be the largest element of the new list, 3, and nothing from the select above.
    EXPECT_EQ(run("createArray 1 3 2 => $list\n get $list\n sort max\n get $__it\n endSort"), Value(3));
}

TEST_F(LogicTest, AScriptKeepsItsCpuWhenARowFailsInItsTryBlock) {
    // The applied row throws inside the section named body. The script then has to carry on with
    // its own commands and return mine.
    const std::string caller = R"(try $error body body
        get mine
        ToString
        ret $reg
        body:
        applyProduction 60000002
        ret)";
    EXPECT_EQ(Run(Load({RawScript(caller), RawScript("throw boom")})), "mine");
}

TEST_F(LogicTest, ARunThatAHostCallStartsOnTheSameCpuLeavesItToTheCaller) {
    // The host command starts a complete run of row 3 on the cpu that the first run is using.
    // Afterwards the first script still has to push its parameter and apply row 2 for itself, so
    // the answer is 6 and not the 2 of row 3.
    LogicBase& node = Load({RawScript("startAnother\npushParam \"2*3\"\napplyProduction 60000002\nret $reg"),
                            Sequence(Step("$param0")), Pattern("1+1")});
    FactoryBase& factory = *bus.GetFactory("LogicFactory");
    const auto cpu = MakeShared<LogicCpu>();
    cpu->AddExtension("startAnother",
                      [&](gs::Arguments) { return factory.Produce<LogicBase>(60000003)->ExecuteAsRootLogic(cpu); });
    EXPECT_EQ(Run(node, {}, cpu), "6");
}

// Handles rows that aren't logic rows by returning one of their columns, which shows whether
// pushed properties reached the record. LogicCpu alone refuses such rows, as the last check of the
// test below shows.
class ItemCpu : public LogicCpu {
    Value ApplySpecificFactoryProduction(CABase& record, const Value&) override {
        return record.GetValue("numRequired");
    }
};

TEST_F(LogicTest, ScriptsApplyRowsThroughTheCpu) {
    Register("ItemFactory", tables::ItemFactory,
             "<a id='11400001' idCN='x'><mod>可使用道具</mod><numRequired>2</numRequired></a>");
    LogicBase& node = Load({"<mod>逻辑脚本</mod>", Pattern("$param0 + '-' + $param1")});
    // Pushed parameters and properties count for the next application only. The second call gets
    // one parameter, so $param1 is null, and the item row gives 9 once and then its own 2 again. A
    // property for a column that doesn't exist does no harm.
    node.ca().SetValue("debug_scriptCache", R"(main:
        pushParam "1+1"
        pushParam second
        applyProduction 60000002 => $both
        pushParam only
        applyProduction 60000002 => $one
        pushProperty numRequired "9"
        pushProperty unknown "1"
        applyProduction 11400001 => $changed
        applyProduction 11400001 => $original
        doString "return 6*7" => $lua
        ret $both+"_"+$one+"_"+$changed+"_"+$original+"_"+$lua)");
    EXPECT_EQ(Run(node, {}, MakeShared<ItemCpu>()), "2-second_only-null_9_2_42");
    // Run without a cpu of its own falls back to LogicCpu, which has no way to handle the item
    // row.
    EXPECT_THAT(MessageOf([&] { Run(node); }), HasSubstr("当前GSCpu（LogicCpu）没有对类型ItemFactory的处理方式"));
}

using LogicFuzz = LogicTest;
TEST_F(LogicFuzz, AnyExpressionGivesAValueOrAnException) {
    // The starting text mixes calls, member access, indexes, lists, comparisons and a jump, so
    // that changes to it touch many parts of the parser.
    Damage damage("Eval('-$coach.riders[1%2]+2', string) + (1,2.5) == !$reg && 'a' in $coach || => end");
    // The message is ignored on purpose: a value and an Exception are both fine, and only another
    // kind of exception or a crash fails the test.
    for (int i = 0; i < 5000; ++i) MessageOf([&] { plain->Eval(damage.Next()); });
}

}  // namespace
}  // namespace rail::logic
