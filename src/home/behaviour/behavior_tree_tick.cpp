/*
 * Runs one tick of a behaviour tree. The tree keeps stacks of node indices: stack 0 is the main
 * one and starts again at node 0 when it is empty, while AddStack opens further ones that are
 * retired once they empty. For each stack, a fired condition may first unwind it, then the top
 * node runs, and finished nodes hand over to their parents until one is still running or the stack
 * is empty. A counter watches for trees that restart tick after tick.
 */
#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "engine/log/log.h"
#include "home/behaviour/behavior_tree.h"
#include "home/behaviour/catalogue.h"

namespace rail::home::ai {

void BehaviorTree::InternalUpdate() {
    constexpr int repeatsPerTick = 10'000;
    ++_tickCount;
    _repeatsLeft = repeatsPerTick;
    // Last to first, so that a parallel node sees what its children did in this tick.
    for (std::size_t stack = _stacks.size(); stack-- > 0;) {
        // A stack that AddStack appends meanwhile has a higher index than this one, so it first
        // runs in the next tick.
        RunStack(stack);
        if (stack == 0 || !_stacks[stack].nodes.empty()) continue;
        // Its node list is already empty, so only the interrupts need clearing before AddStack can
        // reuse the memory.
        _spareStacks.emplace_back(std::move(_stacks[stack])).interrupts.clear();
        _stacks.erase(_stacks.begin() + static_cast<std::ptrdiff_t>(stack));
    }
}

void BehaviorTree::RunStack(std::size_t stack) {
    const std::vector<Conditional*>& interrupts = _stacks[stack].interrupts;
    // Only the first condition that fires is acted on, in the order in which they were added.
    if (const auto fired = std::ranges::find_if(interrupts, &Conditional::CheckInterupt); fired != interrupts.end()) {
        _shortNode = *fired;
        Interrupt(stack, **fired);
    }
    // Read after the interrupt, which may have emptied the stack and so caused a restart in this
    // same tick.
    const bool isRestarting = _stacks[stack].nodes.empty();
    if (isRestarting && stack > 0) return engine::Log::Error("行为树逻辑错误,非主栈却为空");
    if (isRestarting) {
        ++_runCounter;
        for (const Entry& entry : _nodes) {
            // The children of an interrupted parallel node run on, and must not be started a second time.
            if (!entry.node->IsInStack()) entry.node->ClearState();
        }
    }
    if (stack == 0) DiagnoseShortCircuit(isRestarting);

    int idx = isRestarting ? 0 : _stacks[stack].nodes.back();
    // A node that finishes resumes the parent that was waiting for it.
    while (RunNode(stack, idx) != enNodeState::running && !_stacks[stack].nodes.empty()) {
        idx = _stacks[stack].nodes.back();
    }
}

enNodeState BehaviorTree::RunNode(std::size_t stack, int idx) {
    const Entry& entry = At(idx);
    Node& node = *entry.node;
    // A resumed node is already on top and must not be pushed twice. The stack is looked up by
    // index each time because AddStack may reallocate _stacks while a node runs.
    if (_stacks[stack].nodes.empty() || _stacks[stack].nodes.back() != idx) {
        _stacks[stack].nodes.push_back(idx);
        node.Push();
    }
    // Children run before their parent executes. A running child ends the call at once and leaves
    // the whole chain on the stack, where the next tick resumes from the top.
    while (entry.asParent != nullptr) {
        const int child = entry.asParent->GetNextChildIdx();
        if (child == -1) break;
        if (!At(child).isIgnored && RunNode(stack, child) == enNodeState::running) return enNodeState::running;
    }
    const enNodeState result = node.Execute(enExecute::normal);
    if (result == enNodeState::running) return result;

    // The latest failure replaces any earlier suspect, while another result counts only if there
    // is none yet.
    const bool isSuspect = result == enNodeState::failure || _shortNode == nullptr;
    if (stack == 0 && isSuspect && node.Cfg().Type()->checkShort) _shortNode = &node;
    if (node.ParentIdx() != -1) At(node.ParentIdx()).asParent->OnChildPop(result);
    PopNode(stack);
    // Must follow PopNode, which drops a trailing condition that is the popped node itself and
    // would remove this one at once.
    if (entry.interrupter != nullptr) _stacks[stack].interrupts.push_back(entry.interrupter);
    return result;
}

Node& BehaviorTree::PopNode(std::size_t stack) {
    const int idx = _stacks[stack].nodes.back();
    _stacks[stack].nodes.pop_back();
    Node& node = GetNode(idx);
    node.Pop();
    // Conditions are watched only while their parent runs.
    std::vector<Conditional*>& interrupts = _stacks[stack].interrupts;
    // Looking at the end is enough as inner nodes add their conditions after outer ones. If node 3
    // is popped and the last two conditions have parent 3, both go and the earlier ones stay.
    while (!interrupts.empty() && (interrupts.back() == &node || interrupts.back()->ParentIdx() == idx)) {
        interrupts.pop_back();
    }
    return node;
}

// Unwinds the stack to the condition's parent and pushes that again with its state cleared. With
// 0, 2, 5, 7 on the stack and parent 2, it leaves 0, 2. If the tree is to restart, everything is
// popped and RunStack begins again at node 0. The same happens, with an error logged, if the
// parent isn't on this stack.
void BehaviorTree::Interrupt(std::size_t stack, const Conditional& condition) {
    const int parentIdx = condition.ParentIdx();
    const bool restartsTree = condition.ConditionalCfg().resetTreeWhenInterrupt || parentIdx == 0;
    bool hasMetParent = false;
    while (!_stacks[stack].nodes.empty()) {
        Node& popped = PopNode(stack);
        popped.ClearState();
        if (popped.Idx() != parentIdx) continue;
        hasMetParent = true;
        if (restartsTree) continue;
        _stacks[stack].nodes.push_back(parentIdx);
        return popped.Push();
    }
    if (hasMetParent) return;
    engine::Log::Error(
        Format("逻辑出错，中断的时候找不到要中断的父节点:{0}中断节点id:{1}", BehaviorName(), condition.Cfg().id));
}

// A tree that starts over on every tick usually has a node that can't do its work.
void BehaviorTree::DiagnoseShortCircuit(bool isRestarting) {
    const bool isAgain = std::exchange(_prevIsReRun, isRestarting) && isRestarting;
    // The first restart gives 0, the next one in a row 1, and a tick without a restart sets it
    // back to 0. It stops at Short_Limit + 1, so the message appears at most once in a streak and
    // the counter can't overflow.
    _shortCounter = isAgain ? std::min(_shortCounter, Short_Limit) + 1 : 0;
    // Taken and cleared on every call, so a suspect never outlives the run that named it.
    const Node* suspect = std::exchange(_shortNode, nullptr);
    if (_shortCounter != Short_Limit || suspect == nullptr) return;
    engine::Log::Info(Format("行为树存在短路现象,{0}。可能出现问题的节点id:{1}{2}", BehaviorName(), suspect->Cfg().id,
                             suspect->Cfg().Name()));
}

int BehaviorTree::AddStack(int idx) {
    if (!_isUpdating) {
        engine::Log::Error("入栈属于内部操作，暂时不支持在外部逻辑中调用");
        return -1;
    }
    Node& node = GetNode(idx);
    if (node.IsInStack()) {
        engine::Log::Error(Format("逻辑错误，一个节点在栈上却要求入栈:{0} id:{1}", BehaviorName(), idx));
        return -1;
    }
    if (_spareStacks.empty()) _spareStacks.emplace_back();
    // The node is pushed here already, so RunNode will find it on top and won't push it again.
    _stacks.emplace_back(std::move(_spareStacks.back())).nodes.push_back(idx);
    _spareStacks.pop_back();
    node.Push();
    return static_cast<int>(_stacks.size()) - 1;
}

}  // namespace rail::home::ai
