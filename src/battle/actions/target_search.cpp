/*
 * Turns a target type into a side mask, and a rectangle into a filtered list of units. The hit
 * test gives the candidates, the type's exceptions are struck out, and the unit manager applies
 * the record's filter last.
 */
#include "battle/actions/target_search.h"

#include "battle/actions/hit_test_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"

namespace rail::battle {

std::int32_t TargetSearch::MaskOf(Enum_Unit::TargetType type, const Unit& owner, std::int32_t otherwise) {
    using enum Enum_Unit::TargetType;
    const auto bits = [](Enum_Unit::HitMask mask) { return static_cast<std::int32_t>(mask); };
    switch (type) {
        case Ally:
        case AllyExceptSelf:
        // The mask covers the owner's whole side; Select narrows it to or excludes the owner.
        case Self: return owner.selfMask;
        case Enemy:
        case EnemyExceptSelf: return owner.hitMask;
        case OnlyTeam1: return bits(Enum_Unit::HitMask::OnlyTeam1);
        case OnlyTeam2: return bits(Enum_Unit::HitMask::OnlyTeam2);
        case OnlyTeam3: return bits(Enum_Unit::HitMask::OnlyTeam3);
        case Every:
        case ExceptSelf: return bits(Enum_Unit::HitMask::Every);
        default: return otherwise;
    }
}

void TargetSearch::Select(const TargetFilter& filter, const Area& area, UnitList& result) const {
    using enum Enum_Unit::TargetType;
    // No hit test here, so the rectangle's place doesn't matter, but the filter still applies.
    if (type == Self) {
        UnitList self{&owner};
        Peers().units->GetTargetList(self, result, filter, referenceX_SN, &owner);
        return;
    }
    // This is the hit test manager's own list, trimmed in place below, so no other query may run
    // before GetTargetList has read it.
    UnitList& candidates = Peers().hitTests->HitTestRectReturnAll({
        .x_SN = x_SN,
        .y_SN = y_SN,
        .halfWidth_SN = area.halfWidth_SN,
        .halfHeight_SN = area.halfHeight_SN,
        .hitMask = mask,
        .fromSide = owner.Side(),
    });
    const Unit* excepted = nullptr;
    if (type == AllyExceptSelf || type == ExceptSelf) excepted = &owner;
    // The exception here is the target, not the owner; with a null target nobody is left out.
    if (type == EnemyExceptSelf) excepted = target;
    std::erase_if(candidates, [&](const Unit* unit) {
        const bool isHidden = area.isIgnoreInvisibleEnemy && unit->isInvisible && unit->Side() != owner.Side();
        return unit == excepted || isHidden || (onlyId != nullptr && unit->uniqueId() != *onlyId);
    });
    Peers().units->GetTargetList(candidates, result, filter, referenceX_SN, &owner);
}

}  // namespace rail::battle
