// The leader card: its slot, its conditions and its cooldown.

#include <algorithm>

#include "battle/actions/action_data.h"
#include "battle/actions/record_reference.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_factory.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/card_system.h"
#include "battle/cards/leader/leader_card_condition_base.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "records/battle_config_ca.h"
#include "records/leader_card_condition_base_ca.h"
#include "records/leader_card_condition_fvo.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

// Puts a card into the leader slot and gives it the logical hand index reserved for that slot. An
// instance without a card is ignored, and the earlier leader card then stays. The conditions
// aren't touched here; SetLeaderCardCondition builds them.
void CardSystem::SetLeaderCard(CardProperty& card) {
    HOT_PATCH(CardSystem, SetLeaderCard, card);
    if (card.card() == nullptr) return;
    leaderCard = &card;
    card.isLeaderCard = true;
    card.handIndexLogical = leaderCardLogicalIndex;
}

// Replaces the whole set of conditions. All of them are in the list before the progress starts,
// since the finish check judges the list as a whole.
void CardSystem::SetLeaderCardCondition(const SkillActiveCA& ca) {
    HOT_PATCH(CardSystem, SetLeaderCardCondition, ca);
    ClearLeaderCardCondition();
    for (const LeaderCardConditionFVO& entry : ca.leaderCardConditionList) {
        WithReference(ca, "leaderCardConditionList", [&] { AddLeaderCardCondition(entry.leaderCardConditionFO.id); });
    }
    StartLeaderCardProgress();
}

// Rebuilds the conditions from the current card's own skill. FindLeader also covers an empty slot
// and a missing card, so the dereferences after it hold.
void CardSystem::SetLeaderCardCondition() {
    if (FindLeader() != nullptr) SetLeaderCardCondition(*leaderCard->card()->skillCA);
}

void CardSystem::AddLeaderCardCondition(std::int32_t id) {
    HOT_PATCH(CardSystem, AddLeaderCardCondition, id);
    LeaderCardConditionBase* condition = Peers().leaderConditionFactory->Produce<LeaderCardConditionBase>(id);
    // InitParams clears teamData, so the team is assigned to the finished product. Without it the
    // listening kinds would ignore their events.
    condition->teamData = &_teamData;
    _leaderCardConditionList.push_back(condition);
}

void CardSystem::ClearLeaderCardCondition() {
    for (LeaderCardConditionBase* condition : _leaderCardConditionList) condition->Recycle();
    _leaderCardConditionList.clear();
}

void CardSystem::StartLeaderCardProgress() {
    HOT_PATCH(CardSystem, StartLeaderCardProgress);
    for (LeaderCardConditionBase* condition : _leaderCardConditionList) {
        condition->Start([this](bool isFinish) { LeaderCardConditionFinishCheck(isFinish); });
    }
    _leaderCardBaseCDIndex = Peers().config->leaderCardBaseCDFrame;
    // Sets the starting state. A condition that has just started is unfinished, so this locks the
    // card; with no conditions and a cooldown below 1 it unlocks at once.
    LeaderCardConditionFinishCheck(true);
}

// Nothing calls this when the cooldown runs out: it takes the next report of a condition to unlock the card.
void CardSystem::LeaderCardConditionFinishCheck(bool isFinish) {
    HOT_PATCH(CardSystem, LeaderCardConditionFinishCheck, isFinish);
    if (!std::ranges::all_of(_leaderCardConditionList, &LeaderCardConditionBase::isFinished)) {
        // One unfinished condition is enough to lock the card, whatever the cooldown says.
        SetLeaderCardEnable(false);
    } else if (_leaderCardBaseCDIndex < 1) {
        SetLeaderCardEnable(isFinish);
    }
}

// Worked out afresh from the conditions and the cooldown, without the enable flag. It can
// therefore be true while the flag still waits for the next report.
bool CardSystem::IsLeaderCardCharged() const {
    const Unit* leader = FindLeader();
    return leader != nullptr && leader->isAlive && _leaderCardBaseCDIndex < 1 &&
           std::ranges::all_of(_leaderCardConditionList, &LeaderCardConditionBase::isFinished);
}

void CardSystem::SetLeaderCardEnable(bool isEnable) {
    HOT_PATCH(CardSystem, SetLeaderCardEnable, isEnable);
    // The flag comes first: the buff may make a condition report again.
    const bool wasEnabled = std::exchange(_isLeaderCardEnable, isEnable);
    // The buff is added on the change from locked to unlocked. A condition past its maximum
    // reports at every further step, and each report would otherwise add the buff again.
    if (isEnable && !wasEnabled) AddLeaderCardEnableBuff();
}

void CardSystem::AddLeaderCardEnableBuff() {
    Unit* owner = FindLeader();
    if (owner == nullptr || !owner->isAlive) return;
    Card& card = *leaderCard->card();
    const SkillActiveCA& skill = *card.skillCA;
    // An id below 1 means that the skill has no such buff.
    if (skill.leaderCardEnableBuffId.id < 1) return;

    const PointSN position = owner->GetUnitOffsetPosition();
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshot();
    snapshot.Clone(owner->property().snapshot());
    snapshot.SetTargetCard(&card);
    ActionData& data = Peers().snapshotFactory->NewActionData();
    snapshot.SetActionData(&data);
    // The general skill's parameters are set first, and those of this skill are added on top.
    data.SetSkillParamSN(owner->property().GetSkillParam(Property::generalSkillId));
    data.AddSkillParamSN(owner->property().GetSkillParam(skill.id));
    data.SetSourceCard(&card);
    data.SetBuffExchange(*owner);

    const BuffOrigin origin{
        .owner = owner, .snapshot = &snapshot, .positionSN = position, .from = skill.id, .fromUnitSID = owner->sid};
    if (BuffBase* buff = Peers().buffFactory->Produce(skill.leaderCardEnableBuffId.id, origin, owner)) {
        buff->snapshot().SetSkillRateSN(&skill, leaderCard->GetCardLv());
        owner->AddBuff(buff);
    }
    // The snapshot is a working copy for producing the buff, so it goes back even if no buff was
    // made.
    snapshot.Recycle();
}

void CardSystem::OrderFullLeaderProgress() {
    HOT_PATCH(CardSystem, OrderFullLeaderProgress);
    // Must come before the conditions report: the last report unlocks the card only if it finds
    // the cooldown below 1.
    _leaderCardBaseCDIndex = 0;
    // A copy: unlocking the card may exchange it, with its conditions.
    for (LeaderCardConditionBase* condition : std::vector(_leaderCardConditionList)) {
        condition->OrderSetProgress(condition->ca().progressMax);
    }
}

// Reaches the conditions now in the list. Start allows progress again, so a new charge cycle
// begins without the ban.
void CardSystem::BuffBanProgressing(bool isProgressing) {
    HOT_PATCH(CardSystem, BuffBanProgressing, isProgressing);
    for (LeaderCardConditionBase* condition : _leaderCardConditionList) condition->BuffBanProgressing(isProgressing);
}

float CardSystem::GetLeaderCardProgressPercent() const {
    if (const Unit* leader = FindLeader(); leader != nullptr && !leader->isAlive) return 0;

    float sum = 0;
    for (const LeaderCardConditionBase* condition : _leaderCardConditionList) sum += condition->GetProgressPercent();
    const float charge =
        _leaderCardConditionList.empty() ? 1 : sum / static_cast<float>(_leaderCardConditionList.size());
    const std::int32_t cooldown = Peers().config->leaderCardBaseCDFrame;
    const float waited =
        cooldown <= 0 ? 1 : 1 - static_cast<float>(_leaderCardBaseCDIndex) / static_cast<float>(cooldown);
    // The slower of the two decides. Conditions at 1 and 0.5 give a charge of 0.75; with 120 of
    // 300 frames left, waited is 0.6, and so is the result.
    return std::min(charge, waited);
}

// Returns null for an empty slot, an instance without a card or a card without an owner. A dead
// leader is still returned, so callers check isAlive themselves.
Unit* CardSystem::FindLeader() const {
    return leaderCard == nullptr || leaderCard->card() == nullptr ? nullptr : leaderCard->card()->owner;
}

}  // namespace rail::battle
