#include "home/characters/ai_part.h"

#include <utility>

#include "core/bus/cbus.h"
#include "home/characters/home_character.h"
#include "train/world/home_time_manager.h"

namespace rail::home {

void AIPart::OnCreate(engine::GameObject& view) {
    m_behaviorTree = view.AddComponent<ai::BehaviorTree>();
    m_behaviorTree->onCanUpdateTree = [self = Ref(this)] { return self && self->CanUpdateAI(); };
}

void AIPart::OnPostInit() { m_behaviorTree->SetOwner(&master); }

void AIPart::OnUpdate() {
    if (nextTree.IsNullOrEmpty() || BehaviorTree().isUpdating()) return;
    if (nextTree != stopStr) {
        const String next = std::exchange(nextTree, NoneAI);
        if (std::exchange(_isRestarting, false)) return Restart(next);
        // Showing the character again, for one, has already played a paused tree.
        if (!IsPlaying() || BehaviorTree().BehaviorName() != next) Play(next);
    } else if (BehaviorTree().IsTreeAcitve()) {
        Stop();
    }
}

// A tree may recycle its own character. It then ends with the view, and doesn't tick again before that.
void AIPart::OnDestroy() {
    if (!m_behaviorTree || m_behaviorTree->isUpdating()) return;
    m_behaviorTree->Stop();
    m_behaviorTree->ClearOwner();
}

void AIPart::Play(const String& behavior) {
    const String next = behavior;  // which may be `lastTree`
    BehaviorTree().Play(next);
    lastTree = std::exchange(curTree, next);
}

void AIPart::Restart(const String& behavior) {
    _isRestarting = BehaviorTree().isUpdating();
    if (_isRestarting) {
        nextTree = behavior;
        return;
    }
    if (behavior != curTree) return Play(behavior);
    Stop();
    BehaviorTree().Play(behavior);
}

bool AIPart::CanUpdateAI() const {
    // A paused tree plays again when the character is hidden and shown, so pausing it for an order isn't enough.
    const bool followsOrder = master.workPart().HasOrder() || master.stateMachine().workState.IsClosing();
    if (master.isRecycled || !master.view || followsOrder) return false;
    if (const train::HomeTimeManager* time = timeMgr(); time != nullptr && time->IsPause()) return false;
    return !master.groupPart().CheckExist() || master.groupPart().CheckIsLeader();
}

train::HomeTimeManager* AIPart::timeMgr() const {
    if (!m_timeMgr) m_timeMgr = CBus::Instance().Find<train::HomeTimeManager>();
    return m_timeMgr.Get();
}

TileVO* AIPath::GoNext() {
    if (path.empty()) return nullptr;
    TileVO* next = path.front().Get();
    path.pop_front();
    return next;
}

}  // namespace rail::home
