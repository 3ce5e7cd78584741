#include "home/behaviour/behavior_tree.h"

#include <set>

#include "base/time/date_time.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "tests/home/behaviour/tree_run.h"

namespace rail::home::ai {
namespace {

using namespace json;

class Runner : public TreeRun {
protected:
    static std::string Repeat(int times, const std::string& child) {
        return Parent("Repeater", {child}, {Const("loop", "int", std::to_string(times))});
    }
    // Notes "+" or "-" when the node finishes.
    static std::string Result(const std::string& node) {
        return Parent("Selector", {Then({node, Note("+")}), Note("-")});
    }
    static std::string Counted(const std::string& child) {
        return Parent("RunningCounter", {child}, {Var("counter", "int", "n")});
    }
    // Succeeds while the flag is clear, and interrupts when it is set.
    static std::string UntilFlag(bool resetsTree) {
        return Kind("CompareBool", {Var("v1", "bool", "flag"), R"("comp": 1, "interrupt": 2)",
                                    Member("resetTreeWhenInterrupt", resetsTree ? "true" : "false")});
    }
};

TEST_F(Runner, CompositesAndDecoratorsRunTheirChildren) {
    const std::string ignored = Parent("Failure", {Note("?")}, {R"("ingore": true)"});
    const struct {
        const char* name;
        std::string node;
        const char* ticks;
    } cases[] = {
        {"a sequence stops at a failure", Then({Note("a"), ignored, Fail("b"), Note("c")}), "ab-|"},
        {"a selector stops at a success", Parent("Selector", {Fail("a"), Note("b"), Note("c")}), "ab+|"},
        {"an empty sequence", Then({}), "+|"},
        {"an empty selector", Parent("Selector", {}), "-|"},
        {"a waiting node resumes", Then({Note("a"), Sleep(2), Note("b")}), "a||b+|a|"},
        {"a random choice of one", Parent("RandomSelect", {Fail("a")}), "a-|"},
        {"a random choice of none", Parent("RandomSelect", {}), "+|"},
        {"a random choice that is ignored", Parent("RandomSelect", {ignored}), "+|"},
        {"a repeat goes on after failures", Repeat(3, Fail("a")), "aaa-|"},
        {"a repeat runs at least once", Repeat(0, Note("a")), "a+|"},
        {"an endless repeat passes once a tick", Repeat(-1, Note("a")), "a|a|a|"},
        {"an endless repeat loses no tick", Repeat(-1, Then({Note("a"), Sleep(1)})), "a|a|a|"},
        {"an inverter", Parent("Inverter", {Fail("a")}), "a+|"},
        {"an empty inverter", Parent("Inverter", {}), "-|"},
        {"forced success", Parent("Success", {Fail("a")}), "a+|"},
        {"parallel children restart until all succeed",
         Parent("Parallel", {Note("a"), ignored, Then({Sleep(2), Note("b")})}), "|a|a|ab+|"},
        {"a failing parallel child", Parent("Parallel", {Fail("a")}), "|a|a|a|"},
    };
    for (const auto& c : cases) {
        Play(Result(c.node));
        EXPECT_EQ(Ticks(static_cast<int>(std::ranges::count(std::string_view(c.ticks), '|'))), c.ticks) << c.name;
    }
    EXPECT_EQ(said, "");
}

TEST_F(Runner, NestedRepeatsCantFreezeATick) {
    Play(Repeat(2'000'000'000, Repeat(2'000'000'000, Then({}))));
    Ticks(2);
    EXPECT_EQ(runner->Root()->State(), enNodeState::running);
}

TEST_F(Runner, AnInterruptRestartsTheParentOrTheTreeInTheSameTick) {
    for (const bool resetsTree : {false, true}) {
        Play(Then({Note("r"), Result(Then({Note("p"), UntilFlag(resetsTree), Counted(Sleep(9))})), Sleep(9)}));
        EXPECT_EQ(Ticks(2), "rp||");
        EXPECT_EQ(Variable<int>("n"), 1);
        Variable<bool>("flag") = true;
        EXPECT_EQ(Ticks(2), resetsTree ? "rp-||" : "p-||") << "once its parent has ended, the condition isn't watched";
        EXPECT_EQ(Variable<int>("n"), 0);
        EXPECT_EQ(runner->RunCounter(), resetsTree ? 1 : 0);
    }
    EXPECT_EQ(said, "");
}

TEST_F(Runner, AnInterruptedParallelsChildrenRunOnButNeverTwice) {
    Play(Then({UntilFlag(true), Parent("Parallel", {Counted(Sleep(9))})}));
    for (const bool flag : {false, true, false, false}) {
        Variable<bool>("flag") = flag;
        Ticks(1);
        EXPECT_EQ(Variable<int>("n"), 1);
    }
    runner->Pause();
    EXPECT_EQ(Variable<int>("n"), 0);
}

TEST_F(Runner, AResumeStartsFromTheRootAndKeepsTheVariables) {
    Play(Then({Note("a"), Sleep(9)}));
    Ticks(1);
    Variable<int>("n") = 7;
    runner->Pause();
    EXPECT_EQ(Ticks(1), "|");
    runner->RePlay(false);
    EXPECT_EQ(Ticks(1), "a|");
    EXPECT_EQ(Variable<int>("n"), 7);
    runner->Owner().SetActive(false);
    runner->Owner().SetActive(true);  // its reset type is `resetOnEnable`
    EXPECT_EQ(Ticks(1), "a|");
    EXPECT_EQ(Variable<int>("n"), 0);
}

TEST_F(Runner, TicksAtItsRateAndOnlyWhenAllowed) {
    runner->m_intervalSecond = 4;
    Play(Then({}));
    app.Frames(90);
    const int before = runner->RunCounter();
    app.Frames(100, 0.09);  // every third frame
    EXPECT_NEAR(runner->RunCounter() - before, 33, 1);
    runner->onCanUpdateTree = [] { return false; };
    const int stopped = runner->RunCounter();
    app.Frames(60);
    EXPECT_EQ(runner->RunCounter(), stopped);
}

TEST_F(Runner, NamesTheNodeOfATreeThatKeepsRestartingOnce) {
    Play(Kind("Wait", {R"("id": 42)", Const("waitTime", "float", "-1")}));
    Ticks(10);
    EXPECT_EQ(said, "");
    Ticks(30);
    EXPECT_EQ(said, "行为树存在短路现象,File:Tree。可能出现问题的节点id:42等待\n");
}

TEST_F(Runner, CallsFromInsideATickAreRefusedOrDeferred) {
    // The node's error is the test's way into the tick.
    std::function<void()> inTick;
    const engine::LogSubscription hook = engine::Log::Subscribe([&](const engine::LogLine&) {
        if (inTick) std::exchange(inTick, nullptr)();
    });
    Play(Then({Kind("SetInt"), Note("a"), Counted(Sleep(9))}));
    inTick = [&] { runner->Stop(); };
    EXPECT_EQ(Ticks(1), "a|");
    EXPECT_TRUE(runner->IsPlaying());

    runner->Pause();
    runner->RePlay(false);
    inTick = [&] { runner->Owner().SetActive(false); };
    EXPECT_EQ(Ticks(1), "a|");
    EXPECT_FALSE(runner->IsPlaying());
    EXPECT_EQ(Variable<int>("n"), 0);

    runner->Owner().SetActive(true);
    inTick = [&] { engine::GameObject::DestroyImmediate(&runner->Owner()); };
    runner->CallUpdate();
    EXPECT_FALSE(runner);
}

TEST_F(Runner, RecordsWithoutNodesAreLeftOut) {
    Play(Then({Kind("Event"), Note("a")}));
    EXPECT_EQ(Ticks(1), "a|");
    EXPECT_EQ(said, "未知的类型:Simple.BehaviorTree.EventCA\n");
    Play(Kind("Event"));
    EXPECT_FALSE(runner->IsTreeAcitve());
}

TEST_F(Runner, ValueNodesComputeAndCompare) {
    const auto compute = [&](std::string_view kind, std::string_view type, std::string_view a, std::string_view b) {
        Play(Kind(kind, {Const("v1", type, a), Const("v2", type, b), Var("ret", type, type == "int" ? "n" : "x")}));
        Ticks(1);
        return type == "int" ? static_cast<double>(Variable<int>("n")) : Variable<float>("x");
    };
    EXPECT_EQ(compute("AddInt", "int", "2147483647", "1"), -2147483648.0);
    EXPECT_EQ(compute("SubInt", "int", "2", "5"), -3);
    EXPECT_EQ(compute("MulInt", "int", "2", "5"), 10);
    EXPECT_EQ(compute("DivInt", "int", "-7", "2"), -3);
    EXPECT_EQ(compute("DivInt", "int", "7", "0"), 0);
    EXPECT_EQ(compute("DivInt", "int", "-2147483648", "-1"), -2147483648.0);
    EXPECT_EQ(compute("AddFloat", "float", "0.5", "2"), 2.5);
    EXPECT_EQ(compute("SubFloat", "float", "0.5", "2"), -1.5);
    EXPECT_EQ(compute("MulFloat", "float", "0.5", "3"), 1.5);
    EXPECT_TRUE(std::isinf(compute("DivFloat", "float", "1", "0")));

    const std::string notANumber = Kind("DivFloat", {Const("v2", "float", "0"), Var("ret", "float", "x")});
    const std::string isFlagSet = Kind("CompareBool", {Var("v1", "bool", "flag")});
    const std::string isFive = Kind("CompareRangeInt", {Var("v", "int", "n"), R"("left": 5, "right": 5)"});
    const auto now = static_cast<float>(DateTime::UtcNow().ToLocal().Ticks());
    const std::pair<std::string, bool> cases[] = {
        {Kind("CompareFloat", {Const("v1", "float", "0.000005")}), true},
        {Kind("CompareFloat", {Const("v1", "float", "0.000005"), R"("comp": 1)"}), true},
        {Kind("CompareInt", {R"("comp": 3)"}), false},
        {Kind("CompareInt", {R"("comp": 4)"}), true},
        {Kind("CompareInt", {R"("comp": 9)"}), false},
        {Kind("CompareString", {Const("v1", "string", R"("a")"), R"("comp": 1)"}), true},
        {Then({notANumber, Kind("CompareFloat", {Var("v1", "float", "x"), R"("comp": 5)"})}), false},
        {Then({notANumber, Kind("CompareRangeFloat", {Var("v", "float", "x"), R"("comp": 1)"})}), false},
        {Then({Kind("SetInt", {Const("val", "int", "5"), Var("ret", "int", "n")}), isFive}), true},
        {Then(
             {Kind("RandomInt", {Const("min", "int", "5"), Const("max", "int", "5"), Var("ret", "int", "n")}), isFive}),
         true},
        {Then({Kind("NegationBool", {Var("ret", "bool", "flag")}), isFlagSet}), true},
        {Then({Kind("SetBool", {Var("ret", "bool", "flag")}),
               Kind("CompareInt", {R"("comp": 1, "alwaysSuccess": true)", Var("ret", "bool", "flag")}),
               Parent("Inverter", {isFlagSet})}),
         true},
        {Then({Kind("SetFloat", {Const("val", "float", "7"), Var("ret", "float", "x")}),
               Kind("RandomFloat", {Var("min", "float", "x"), Const("max", "float", "8"), Var("ret", "float", "x")}),
               Kind("CompareRangeFloat", {Var("v", "float", "x"), R"("left": 7, "right": 8)"})}),
         true},
        {Then({Note("lost"), Kind("SetString", {Var("ret", "string", "trace")})}), true},
        {Kind("TimeLimit"), true},
        {Kind("TimeLimit", {Const("v", "float", Format("{0}", now)), R"("limit": 1e12)"}), false},
        {Kind("IsActiveSelf", {Member("go", ValueJson("GameObject", {R"("path": "runner")"}))}), true},
        {Kind("IsActiveSelf"), false},
    };
    for (const auto& [node, succeeds] : cases) {
        Play(Result(node));
        EXPECT_EQ(Ticks(1), succeeds ? "+|" : "-|") << node;
    }
}

TEST_F(Runner, RandomNodesReachBothEnds) {
    Play(Then({Kind("RandomInt", {Var("ret", "int", "n")}), Kind("RandomBool", {Var("ret", "bool", "flag")}),
               Parent("RandomSelect", {Note("a"), Note("b")})}));
    std::set<std::string> seen;
    for (int i = 0; i < 400; ++i) {
        const std::string chosen = Ticks(1);
        seen.insert(Format("{0}{1}{2}", chosen, Variable<int>("n"), Variable<bool>("flag")));
    }
    EXPECT_EQ(seen.size(), 8u);
}

TEST_F(Runner, AVariableThatCantBeUsedIsLoggedAndTheNodeGoesOn) {
    const std::pair<std::string, const char*> cases[] = {
        {Kind("SetInt", {Const("ret", "int", "0")}), "常量不能被设置值"},
        {Kind("SetInt"), "没有指定变量名"},
        {Kind("SetInt", {Var("ret", "int", "x")}), "行为树找不到变量，是不是名字或者类型不正确:x"},
        {Kind("SetInt", {Var("ret", "int", "trace")}), "行为树变量类型异常"},
        {Kind("CompareInt", {R"("id": 3)", Var("v1", "int", "m")}),
         "没有找到树变量，不能获取，是不是变量被删除了，第3个节点,变量名:m"},
        {Kind("SetInt", {Var("ret", "int", "n", 2)}), "没有找到全局变量,不能设置"},
        {Kind("SetInt", {Var("ret", "int", "n", 7)}), "未知的变量类型：7"},
    };
    for (const auto& [node, message] : cases) {
        said.clear();
        Play(Then({Note("a"), node, Note("b")}));
        EXPECT_EQ(Ticks(1), "ab|");
        EXPECT_TRUE(Said(message)) << said;
    }
}

TEST_F(Runner, ALoopOverAMissingVariableLogsItOnce) {
    Play(Repeat(1000, Kind("SetInt", {Var("ret", "int", "m")})));
    Ticks(1);
    EXPECT_EQ(std::ranges::count(said, '\n'), 2) << said;
}

}  // namespace
}  // namespace rail::home::ai
