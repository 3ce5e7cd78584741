// Composites, decorators and timers.
#include <algorithm>
#include <cmath>
#include <utility>

#include "base/time/date_time.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "home/behaviour/behavior_tree.h"
#include "home/behaviour/catalogue.h"
#include "home/behaviour/nodes/comparison.h"
#include "script/containers/random.h"

namespace rail::home::ai {

namespace {

// Runs its children in order for as long as they return `goesOn`.
template <enNodeState goesOn>
class Chain final : public NodeOf<ParentNodeCA, ParentNode> {
    // Pretends that a child has just returned `goesOn`, so that the first one is let through. From
    // then on the state is the last child's: in a Sequence a failure yields -1 and no further
    // child is picked, in a Selector a success does the same.
    void OnPush() override { _lastNodeState = goesOn; }
    int OnGetNextChildIdx(int counter) override {
        return _lastNodeState == goesOn ? ParentNode::OnGetNextChildIdx(counter) : -1;
    }
};
using Sequence = Chain<enNodeState::success>;
using Selector = Chain<enNodeState::failure>;

// Runs each child on a stack of its own, and restarts those that finish until all succeed in the same tick.
class Parallel final : public NodeOf<ParentNodeCA, ParentNode> {
    // Keeps the children off this node's own stack, where they would take turns; OnExecute starts
    // them instead.
    int OnGetNextChildIdx(int) override { return -1; }
    enNodeState OnExecute() override {
        const auto isDone = [this](int idx) {
            const Node& child = Tree().GetNode(idx);
            return child.State() == enNodeState::success || child.Cfg().ingore;
        };
        // Tested before the loop below, which would set finished children to work again. With no
        // children, or only ignored ones, it holds at once.
        if (std::ranges::all_of(ChildrenIdx(), isDone)) return enNodeState::success;
        for (const int idx : ChildrenIdx()) {
            const Node& child = Tree().GetNode(idx);
            // A child that succeeded early is started again while a sibling still runs. The stack
            // test keeps one that hasn't finished from being added a second time.
            if (!child.Cfg().ingore && !child.IsInStack()) Tree().AddStack(idx);
        }
        return enNodeState::running;
    }
};

class RandomSelect final : public NodeOf<ParentNodeCA, ParentNode> {
    int OnGetNextChildIdx(int counter) override {
        // Only the call with counter 0 draws a child. A later one gets -1, which limits a run to a
        // single child.
        if (counter > 0) return -1;
        return ParentNode::OnGetNextChildIdx(vj::Random::Range(0, static_cast<int>(ChildrenIdx().size())));
    }
};

struct RepeaterCA : DecoratorCA {
    TREE_MEMBERS(DecoratorCA, loop);
    Value<int> loop{1};  // -1 for no end
};

// Runs its child `loop` times, at least once, whatever it returns.
class Repeater final : public NodeOf<RepeaterCA, ParentNode> {
    void OnPush() override {
        // The first pass is counted from the start. With a loop of 3, the second and third passes
        // raise _count to 2 and 3, and then 3 >= 3 ends it. With a loop of 0 the first pass still
        // runs, and 1 >= 0 ends it afterwards.
        _count = 1;
        _passTick = -1;
    }
    int OnGetNextChildIdx(int counter) override {
        if (ChildrenIdx().empty()) return -1;
        if (counter == 0) _passTick = Tree().TickCount();
        // Inside a pass the base class picks the child. Once counter reaches the number of
        // children, or the last state isn't success, the pass is over and the lines below decide
        // whether another one follows.
        const bool isInPass = counter < std::ssize(ChildrenIdx()) && _lastNodeState == enNodeState::success;
        if (isInPass) return ParentNode::OnGetNextChildIdx(counter);
        const int loop = GetValue(CfgEx().loop);
        if (loop != -1 && _count >= loop) return -1;
        // An endless loop over a child that takes no time would never end the tick.
        _waitsForNextTick = (loop == -1 && _passTick == Tree().TickCount()) || !Tree().MayRepeat();
        // The next pass hasn't been counted yet, so waiting costs no repetition. The flag makes
        // OnExecute return running, which keeps the node going until a later tick.
        if (_waitsForNextTick) return -1;
        ++_count;
        _passTick = Tree().TickCount();
        // The assignment inside the argument also resets the inherited counter. Without it the new
        // pass would begin where the old one ended, beyond the last child.
        return ParentNode::OnGetNextChildIdx(_childCounter = 0);
    }
    enNodeState OnExecute() override {
        // The exchange clears the flag while reading it, so one postponement gives running only
        // once. When the loop has ended, the last child's state is passed on, a failure included.
        return std::exchange(_waitsForNextTick, false) ? enNodeState::running : _lastNodeState;
    }

    std::int64_t _count = 1;
    std::int64_t _passTick = -1;  // in which the current pass began
    bool _waitsForNextTick = false;
};

class Inverter final : public NodeOf<DecoratorCA, ParentNode> {
    // Whatever isn't a success counts as a failure here and is turned into success.
    enNodeState OnExecute() override { return StateOf(_lastNodeState != enNodeState::success); }
};

template <enNodeState result>
class Always final : public NodeOf<DecoratorCA, ParentNode> {
    // The child's own state, _lastNodeState, plays no part in the result.
    enNodeState OnExecute() override { return result; }
};

struct RunningCounterCA : DecoratorCA {
    TREE_MEMBERS(DecoratorCA, counter);
    Value<int> counter = TreeVariable<int>();
};

class RunningCounter final : public NodeOf<RunningCounterCA, ParentNode> {
    // The variable is read afresh on entry and on exit instead of being remembered, so several of
    // these nodes can share it: two running at once take it from 0 to 2, and back to 0 whichever
    // leaves first.
    void OnPush() override { SetValue(CfgEx().counter, GetValue(CfgEx().counter) + 1); }
    void OnPop() override { SetValue(CfgEx().counter, GetValue(CfgEx().counter) - 1); }
};

struct IsActiveSelfCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const Ref<engine::GameObject> object = node.GetValue(go);
        // An empty slot isn't an error, it answers false like an inactive object.
        return object && object->IsActiveSelf();
    }
    TREE_MEMBERS(ConditionalCA, go);
    ValueGameObject go;
};

struct TimeLimitCA : ResultConditionalCA {
    // The gap counts in both directions, so a time in the future can be over the limit too. With a
    // limit of one day, 864,000,000,000 ticks, a time two days off makes isOver true, which equals
    // overSuccess at its default and gives true. With overSuccess off, the same time gives false.
    bool Execute(const Node& node) const {
        // In double: at today's tick counts, neighbouring floats are two hours apart.
        const bool isOver =
            std::abs(static_cast<double>(DateTime::UtcNow().ToLocal().Ticks()) - node.GetValue(v)) >= limit;
        return Answer(node, isOver == overSuccess);
    }
    TREE_MEMBERS(ResultConditionalCA, v, limit, overSuccess);
    Value<float> v = TreeVariable<float>();  // a local time; like the limit, in ticks of 100 ns
    float limit = 1;
    bool overSuccess = true;
};

struct WaitCA : NodeCA {
    TREE_MEMBERS(NodeCA, waitTime);
    Value<float> waitTime{5};  // seconds
};

// Multiplies the real time since its start by the current time scale. So a pause counts too, but only once it is over.
class Wait final : public NodeOf<WaitCA> {
    void OnPush() override { _beginTime = engine::Clock::Get().RealtimeSinceStartup(); }
    enNodeState OnExecute() override {
        const engine::Clock& clock = engine::Clock::Get();
        // The present scale is applied to the whole span, not only to the time since it changed.
        // After 3 real seconds, a change from 1 to 2 lifts `waited` from 3 to 6, past the default
        // of 5. The test is strict, so even a waitTime of 0 needs some time to have passed.
        const double waited = (clock.RealtimeSinceStartup() - _beginTime) * clock.timeScale;
        return waited > GetValue(CfgEx().waitTime) ? enNodeState::success : enNodeState::running;
    }

    double _beginTime = 0;
};

}  // namespace

// SequenceCA, SelectorCA, ParallelCA and RandomSelectCA aren't classes: those kinds all use
// ParentNodeCA, as the ones for inverting and for fixed results use DecoratorCA. Only the cfgType
// strings tell such records apart.
void AddFlowNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<Sequence>({.row = 1,
                         .cfgType = "SequenceCA",
                         .menuPath = "Composite/序列",
                         .desc = "按顺序执行子节点，当有子节点返回失败则终止马上返回失败，执行完所有子节点则返回成功",
                         .icon = "Composite/sequence"});
    kinds.Add<Selector>({.row = 2,
                         .cfgType = "SelectorCA",
                         .menuPath = "Composite/选择",
                         .desc = "按顺序执行子节点，当有子节点返回成功则终止马上返回成功，执行完所有子节点则返回失败",
                         .icon = "Composite/selector"});
    kinds.Add<Parallel>({.row = 3,
                         .cfgType = "ParallelCA",
                         .menuPath = "Composite/平行",
                         .desc = "所有子节点同时运行(相当于多个子行为树)",
                         .icon = "Composite/parallel"});
    kinds.Add<RandomSelect>({.row = 4,
                             .cfgType = "RandomSelectCA",
                             .menuPath = "Composite/随机",
                             .desc = "随机选择一个子节点执行",
                             .icon = "Composite/random"});
    kinds.Add<Repeater>({.row = 5,
                         .cfgType = "RepeaterCA",
                         .menuPath = "Decorator/重复",
                         .desc = "当执行次数超过限制就直接返回",
                         .icon = "Decorator/repeater"});
    kinds.Add<Inverter>({.row = 6,
                         .cfgType = "InverterCA",
                         .menuPath = "Decorator/取反",
                         .desc = "取反",
                         .icon = "Decorator/inverter"});
    kinds.Add<Always<enNodeState::success>>(
        {.row = 7, .cfgType = "SuccessCA", .menuPath = "Decorator/成功", .desc = "必定返回成功"});
    kinds.Add<Always<enNodeState::failure>>(
        {.row = 8, .cfgType = "FailureCA", .menuPath = "Decorator/失败", .desc = "必定返回失败"});
    kinds.Add<RunningCounter>({.row = 9,
                               .cfgType = "RunningCounterCA",
                               .menuPath = "Decorator/运行计数",
                               .desc = "这个节点进入运行状态计数器加一，退出运行状态计数器减一"});
    kinds.Add<IsActiveSelfCA>({.row = 10,
                               .cfgType = "IsActiveSelfCA",
                               .menuPath = "Conditional/自身可见",
                               .desc = "如果游戏对象自身可见返回成功,否则返回失败"});
    kinds.Add<TimeLimitCA>(
        {.row = 11,
         .cfgType = "TimeLimitCA",
         .menuPath = "Conditional/是否超时",
         .desc = "拿当前时间和传进来的时间比较，如果勾选了超时，那么返回成功，如果取消勾选超时，返回相反值"});
    kinds.Add<Wait>({.row = 12,
                     .cfgType = "WaitCA",
                     .menuPath = "Action/等待",
                     .checkShort = true,
                     .desc = "等待一段时间，该时间内这个节点为正在运行状态"});
    // This name gets a plain ConditionalCA record, and the call gives it no row, menu path or
    // runner.
    kinds.AddRetired<ConditionalCA>("EventCA");
}

}  // namespace rail::home::ai
