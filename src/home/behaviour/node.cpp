/*
 * Runs OnPush, OnExecute and OnPop behind a guard that turns exceptions into failure, and connects
 * slots to the variables of the tree or the global ones. InitNode must come first, since the rest
 * relies on the record and the tree; a run is then Push, Execute until it is done, and Pop.
 * ParentNode adds the choice of the next child, and Conditional the re-check that may interrupt.
 */
#include "home/behaviour/node.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "base/text/format.h"
#include "engine/log/log.h"
#include "home/behaviour/behavior_tree.h"
#include "home/behaviour/behavior_tree_mgr.h"

namespace rail::home::ai {

void Node::InitNode(const NodeCA& cfg, BehaviorTree& tree, int idx, int parentIdx, int localIdx) {
    _cfg = &cfg;
    _tree = &tree;
    _idx = idx;
    _parentIdx = parentIdx;
    _localIdx = localIdx;
}

void Node::Enable(bool reset) {
    ClearState();
    // Faults of slots are logged anew after each Enable. `_hasLoggedException` is kept, so a later
    // exception stays unlogged.
    _reportedSlots.clear();
    if (reset || _cfg->resetTempValueIfEnable) OnResetState();
}

void Node::ClearState() {
    _state = enNodeState::inactive;
    _isInStack = false;
}

template <class Hook>
bool Node::Guarded(const Hook& hook) {
    try {
        hook();
        return true;
    } catch (const std::exception& error) {
        if (!std::exchange(_hasLoggedException, true)) _cfg->LogError(error.what());
        return false;
    }
}

void Node::Push() {
    _state = enNodeState::running;
    _isInStack = true;
    // A failed OnPush is remembered rather than rethrown: Execute then returns failure without
    // calling OnExecute.
    _hasPushFailed = !Guarded([this] { OnPush(); });
}

enNodeState Node::Execute(enExecute executeType) {
    enNodeState result = enNodeState::failure;
    // If OnExecute throws, the assignment never happens and `result` stays failure.
    if (!_hasPushFailed) Guarded([&] { result = OnExecute(); });
    // An interrupt check only returns its result and leaves `_state` as the last normal run set
    // it.
    if (executeType == enExecute::normal && result != enNodeState::running) _state = result;
    return result;
}

void Node::Pop() {
    _isInStack = false;
    // This doesn't depend on `_hasPushFailed`, so an OnPop must cope with an OnPush that stopped
    // halfway.
    Guarded([this] { OnPop(); });
}

void Node::LogError(std::string_view text) const {
    engine::Log::Error(Format("行为树逻辑错误{0},节点:{1}{2}", _tree->BehaviorName(), _cfg->id, text));
}

Object* Node::Owner() const { return _tree->GetOwner<Object>(); }

ValueMgr* Node::Blackboard(const ValueBase& slot) const {
    if (slot.region == enValueRegion::tree) return &_tree->Variables();
    if (slot.region == enValueRegion::global) {
        BehaviorTreeMgr* registry = BehaviorTreeMgr::instance();
        return registry == nullptr ? nullptr : &registry->Variables();
    }
    ReportSlot(slot, Format("未知的变量类型：{0}", static_cast<int>(slot.region)));
    return nullptr;
}

bool Node::CheckWritable(const ValueBase& slot) const {
    if (slot.IsVariable()) return true;
    ReportSlot(slot, slot.region == enValueRegion::constant ? "常量不能被设置值" : "没有指定变量名");
    return false;
}

bool Node::CheckShared(const ValueBase& slot) const {
    if (!slot.IsVariable()) ReportSlot(slot, "常量类型不能获取共享变量");
    return slot.IsVariable();
}

void Node::ReportMissing(const ValueBase& slot, std::string_view attempt) const {
    ReportSlot(slot,
               Format("没有找到{0}{1}，是不是变量被删除了，第{2}个节点,变量名:{3}",
                      slot.region == enValueRegion::global ? "全局变量" : "树变量", attempt, _cfg->id, slot.name));
}

void Node::ReportSlot(const ValueBase& slot, std::string_view text) const {
    // Slots are told apart by address, so two slots that name the same variable are reported
    // separately.
    if (std::ranges::find(_reportedSlots, &slot) != _reportedSlots.end()) return;
    _reportedSlots.push_back(&slot);
    engine::Log::Error(text);
}

void ParentNode::Push() {
    // GetNextChildIdx raises the counter before using it, so -1 makes the first position 0. Both
    // resets precede Node::Push, so that OnPush already sees them.
    _childCounter = -1;
    _lastNodeState = enNodeState::success;
    Node::Push();
}

int ParentNode::OnGetNextChildIdx(int counter) {
    // With the children {4, 7}, the counters 0, 1 and 2 give 4, 7 and -1.
    return counter >= 0 && counter < std::ssize(_childrenIdx) ? _childrenIdx[static_cast<std::size_t>(counter)] : -1;
}

bool Conditional::CheckInterupt() {
    switch (ConditionalCfg().interrupt) {
        case enInterrupt::none: return false;
        case enInterrupt::successInterrtupt: return Execute(enExecute::interrupt) == enNodeState::success;
        // A condition that throws counts as failed and so interrupts here, while `running`
        // doesn't.
        case enInterrupt::failInterrtupt: return Execute(enExecute::interrupt) == enNodeState::failure;
        case enInterrupt::customInterrupt: return OnCustomInterupt();
    }
    engine::Log::Error(Format("未知的中断类型:{0}", static_cast<int>(ConditionalCfg().interrupt)));
    return false;
}

bool Conditional::OnCustomInterupt() {
    engine::Log::Error(Format("这个类型的条件没有支持自定制中断:{0}", Cfg().Name()));
    return false;
}

}  // namespace rail::home::ai
