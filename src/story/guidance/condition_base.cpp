/*
 * Keeps a condition's reached flag and its one event subscription, and carries a positive report
 * to the guidance that waits for it. A kind subscribes in its InitParams and calls SetReached,
 * which goes through CheckAllConditions to the guidance's UpgradeState.
 */
#include "story/guidance/condition_base.h"

#include "battle/flow/battle_peers.h"
#include "core/hotpatch/hot_patch.h"
#include "story/guidance/guildance.h"

namespace rail::story {

void ConditionBase::Init() {
    HOT_PATCH(ConditionBase, Init);
    Product::Init();
    battle::RequireBattle(ca());
    _eventManager = battle::Peers().events;
}

void ConditionBase::InitParams() {
    HOT_PATCH(ConditionBase, InitParams);
    Product::InitParams();
    _bReached = false;
}

void ConditionBase::RecyclePrivate() {
    HOT_PATCH(ConditionBase, RecyclePrivate);
    if (_subscription && _eventManager) _eventManager->RemoveListener(_subscription->event, _subscription->listener);
    _subscription.reset();
    _guildance = nullptr;
    Product::RecyclePrivate();
}

void ConditionBase::CheckCondition() {
    HOT_PATCH(ConditionBase, CheckCondition);
    _bReached = false;
}

// A broadcast that is under way still reaches a condition that it has caused to be recycled.
void ConditionBase::CheckAllConditions(const ConditionBase* condition) const {
    HOT_PATCH(ConditionBase, CheckAllConditions, condition);
    // Null until SetGuildance and again after recycling, so a report at those times ends here.
    if (_guildance) _guildance->UpgradeState(condition);
}

void ConditionBase::SetGuildance(Guildance* guild) { _guildance = guild; }

void ConditionBase::SetReached(bool isReached) {
    _bReached = isReached;
    // Only true is passed on; false just clears the flag, and the guidance isn't told.
    if (isReached) CheckAllConditions(this);
}

}  // namespace rail::story
