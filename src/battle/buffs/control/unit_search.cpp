/*
 * Finds units by side and place, and passes buffs on to receivers other than the carrier.
 * UnitSearch::Run gathers candidates, either one named unit or those in a rectangle, and lets the
 * unit manager filter them into the result. Two instant buffs build on it: one gives a buff to
 * each unit found, the other writes the units into the snapshot as targets. The remaining kinds
 * need no search, as they take their receiver from the snapshot's card, the carrier's summons or
 * the home team. All of them do their work in OnStart.
 */
#include "battle/buffs/control/unit_search.h"

#include "battle/actions/action_data.h"
#include "battle/actions/hit_test_manager.h"
#include "battle/actions/target_search.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/summon.h"
#include "battle/units/unit_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_add_to_card_ca.h"
#include "records/buff_add_to_card_owner_ca.h"
#include "records/buff_add_to_own_summon_ca.h"
#include "records/buff_add_to_team_ca.h"
#include "records/buff_find_targets_ca.h"
#include "records/buff_search_unit_add_buff_ca.h"
#include "records/summon_ca.h"

namespace rail::battle {

namespace {

// Looks at the home team's leader card whichever side is searching, and gives null if the team,
// the card or its owner is missing.
Unit* OwnerOfPlayersLeaderCard() {
    const TeamData* team = FindHomeTeam();
    const CardProperty* leader = team == nullptr ? nullptr : team->cardSystem().leaderCard;
    return leader == nullptr || leader->card() == nullptr ? nullptr : leader->card()->owner;
}

// Adds the cap on targets and the random choice to the filter. Counting uses the unlimited form
// instead, since a cap would falsify the count.
template <class Record>
TargetFilter LimitedFilterOf(const Record& ca) {
    TargetFilter filter = UnlimitedFilterOf(ca);
    filter.targetCount = ca.targetCount;
    filter.isRandom = ca.isRandom;
    return filter;
}

// Adds a buff to `receiver`, but positions it as if it were for the carrier of `source`.
void ApplyFromCarrier(const BuffBase& source, const FactoryOrder& buff, BuffCarrier* receiver) {
    // Null receivers end here, so callers may pass a lookup's result on without testing it.
    if (receiver == nullptr || buff.id < 1) return;
    receiver->AddBuff(Peers().buffFactory->Produce(buff.id, source.Origin(), source.target()));
}

}  // namespace

void UnitSearch::Run(const TargetFilter& filter, UnitList& result) const {
    using enum Enum_Unit::TargetType;
    // These two types name their unit directly, so the size of the rectangle, the mask and isForce
    // have no effect on them. The filter still applies, and a missing leader just leaves it an
    // empty list.
    if (type == Self || type == Leader) {
        UnitList named;
        if (Unit* unit = type == Self ? &owner : OwnerOfPlayersLeaderCard()) named.push_back(unit);
        Peers().units->GetTargetList(named, result, filter, x_SN, &owner);
        return;
    }
    // The list comes back by reference, so the erasures below change the hit test's own list and
    // not a copy.
    UnitList& candidates = Peers().hitTests->HitTestRectReturnAll({.x_SN = x_SN,
                                                                   .y_SN = y_SN,
                                                                   .halfWidth_SN = halfWidth_SN,
                                                                   .halfHeight_SN = halfHeight_SN,
                                                                   .hitMask = TargetSearch::MaskOf(type, owner, 0),
                                                                   .fromSide = owner.Side(),
                                                                   .isFindTarget = isFindTarget,
                                                                   .isForce = isForce});
    // Which unit is left out depends on the side: among allies it is the owner, among enemies the
    // unit that the search is centred on. A null target removes nobody.
    if (type == AllyExceptSelf || type == ExceptSelf) std::erase(candidates, &owner);
    if (type == EnemyExceptSelf) std::erase(candidates, target);
    Peers().units->GetTargetList(candidates, result, filter, x_SN, &owner);
}

class BuffSearchUnitAddBuff : public InstantBuff<BuffSearchUnitAddBuffCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSearchUnitAddBuff, OnStart, target);
        BuffBase::OnStart(target);
        Unit* centre = target.AsUnit();
        if (centre == nullptr || owner() == nullptr) return branch::all;
        const PointSN point = centre->GetUnitOffsetPosition();
        // Applies to every type, so even Self and Leader, which need no rectangle, find nobody
        // without a radius.
        if (ca().radius_SN <= 0) return branch::all;

        TargetFilter filter = LimitedFilterOf(ca());
        // Any other sort type leaves the condition as UnlimitedFilterOf set it.
        if (ca().buffSortType == Enum_Buff::JudgeType::Greater) filter.buffCondition = Enum_Buff::Condition::Greater;
        if (ca().buffSortType == Enum_Buff::JudgeType::Less) filter.buffCondition = Enum_Buff::Condition::Less;
        const UnitSearch search{.owner = *owner(),
                                .type = ca().targetType,
                                .target = centre,
                                .x_SN = point.x_SN,
                                .y_SN = point.y_SN,
                                .halfWidth_SN = ca().radius_SN,
                                .isForce = ca().isForceSearch};
        search.Run(filter, _found);
        for (Unit* unit : _found) {
            // Has to happen inside the loop: the snapshot has room for one unit's parameters, so
            // they are loaded just before that unit's buff is produced. After the loop those of
            // the last unit stay in the snapshot.
            if (ca().useTargetProperty) LoadSkillParams(*unit);
            ApplyFromCarrier(*this, ca().buffId, unit);
        }
        return branch::all;
    }
    void LoadSkillParams(Unit& unit) {
        // A snapshot may have no action data yet, so it is given some before the parameter is
        // written.
        if (snapshot().actionData() == nullptr) snapshot().SetActionData(&Peers().snapshotFactory->NewActionData());
        snapshot().actionData()->SetSkillParamSN(unit.property().GetSkillParam(Property::generalSkillId));
    }

    UnitList _found;  // a member only to keep its memory between uses
};

// Replaces the target list of the running attack.
class BuffFindTargets : public InstantBuff<BuffFindTargetsCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffFindTargets, OnStart, target);
        using enum Enum_Unit::TargetType;
        BuffBase::OnStart(target);
        if (owner() == nullptr) return branch::all;
        // Set before the search, so the mask changes even if no unit is found.
        snapshot().targetMask = TargetSearch::MaskOf(ca().targetType, *owner(), 0);
        // Self and Leader, and carriers that are no units, put the centre on the owner.
        const bool isAroundTarget = target.AsUnit() != nullptr && ca().targetType != Self && ca().targetType != Leader;
        const Unit& centre = isAroundTarget ? *target.AsUnit() : *owner();
        // With isNotChangePos only x comes from this buff's own position; y is still that of the
        // centre unit. The carrier is passed as target in either case, which lets EnemyExceptSelf
        // leave it out.
        const UnitSearch search{.owner = *owner(),
                                .type = ca().targetType,
                                .target = target.AsUnit(),
                                .x_SN = ca().isNotChangePos ? positionSN.x_SN : centre.x_SN,
                                .y_SN = centre.y_SN,
                                .halfWidth_SN = ca().halfWidth_SN,
                                .halfHeight_SN = ca().halfHeight_SN,
                                .isFindTarget = true,
                                .isForce = ca().isForce};
        UnitList found;
        search.Run(LimitedFilterOf(ca()), found);
        // Overwrites the former targets, so a search without a match leaves the attack with none.
        snapshot().targetList.assign(found.begin(), found.end());
        return branch::all;
    }
};

// The receiver is the property object of the snapshot's target card, not the carrier. Without a
// target card nothing is applied.
class BuffAddToCard : public InstantBuff<BuffAddToCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAddToCard, OnStart, target);
        BuffBase::OnStart(target);
        if (const Card* card = snapshot().targetCard()) ApplyFromCarrier(*this, ca().buffId, card->cardProperty);
        return branch::all;
    }
};

class BuffAddToCardOwner : public InstantBuff<BuffAddToCardOwnerCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAddToCardOwner, OnStart, target);
        BuffBase::OnStart(target);
        const Card* card = snapshot().targetCard();
        Unit* unit = card == nullptr ? nullptr : card->owner;
        // A card may have no owner, and an owner that is no player gets nothing.
        if (unit != nullptr && unit->AsPlayer() != nullptr) Apply(ca().buffId, unit);
        return branch::all;
    }
};

class BuffAddToOwnSummon : public InstantBuff<BuffAddToOwnSummonCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAddToOwnSummon, OnStart, target);
        BuffBase::OnStart(target);
        if (target.AsUnit() == nullptr) return branch::all;
        const std::vector<Summon*> summons = target.AsUnit()->summonList;  // the buff may kill or call summons
        for (Summon* summon : summons) {
            // An id below 1 stands for all summons; otherwise only those of that record get the
            // buff.
            if (ca().unitId.id < 1 || summon->ca().id == ca().unitId.id) Apply(ca().buffId, summon);
        }
        return branch::all;
    }
};

// Always team 1, whichever side the caster is on.
class BuffAddToTeam : public InstantBuff<BuffAddToTeamCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAddToTeam, OnStart, target);
        BuffBase::OnStart(target);
        // The team may be null, which ApplyFromCarrier accepts.
        ApplyFromCarrier(*this, ca().buffId, FindHomeTeam());
        return branch::all;
    }
};

void DescribeSearchAndRouting(ClassRegistry& classes) {
    AddProducts<BuffSearchUnitAddBuff, BuffFindTargets, BuffAddToCard, BuffAddToCardOwner, BuffAddToOwnSummon,
                BuffAddToTeam>(classes);
}

}  // namespace rail::battle
