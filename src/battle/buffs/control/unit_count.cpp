#include "battle/buffs/control/unit_count.h"

#include "battle/actions/hit_test_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"

namespace rail::battle {

namespace {

std::int32_t MaskOfCountedUnits(Enum_Unit::TargetType targetType, const Unit& owner) {
    using enum Enum_Unit::TargetType;
    switch (targetType) {
        case Enemy:
        case EnemyExceptSelf: return owner.hitMask;
        case Ally:
        case AllyExceptSelf: return owner.selfMask;
        case OnlyTeam1: return 1;
        case OnlyTeam2: return 2;
        case OnlyTeam3: return 4;
        case Every:
        case ExceptSelf: return 7;
        default: return 0;
    }
}

}  // namespace

void FindUnitsAround(Unit& centre, Unit& owner, Enum_Unit::TargetType targetType, std::int64_t radius_SN,
                     const TargetFilter& filter, UnitList& found) {
    using enum Enum_Unit::TargetType;
    constexpr std::int64_t halfHeight_SN = 100000;
    const PointSN point = centre.GetUnitOffsetPosition();
    found.clear();
    if (radius_SN <= 0) return;
    UnitList self;
    if (targetType == Self) self.push_back(&owner);
    UnitList& candidates =
        targetType == Self ? self
                           : Peers().hitTests->HitTestRectReturnAll({.x_SN = point.x_SN,
                                                                     .y_SN = point.y_SN,
                                                                     .halfWidth_SN = radius_SN,
                                                                     .halfHeight_SN = halfHeight_SN,
                                                                     .hitMask = MaskOfCountedUnits(targetType, owner),
                                                                     .fromSide = owner.Side()});
    if (targetType == AllyExceptSelf || targetType == ExceptSelf) std::erase(candidates, &owner);
    if (targetType == EnemyExceptSelf) std::erase(candidates, &centre);
    Peers().units->GetTargetList(candidates, found, filter, point.x_SN, &owner);
}

}  // namespace rail::battle
