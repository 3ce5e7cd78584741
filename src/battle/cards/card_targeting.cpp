// Where a card strikes and whom it may hit.

#include "battle/cards/card_targeting.h"

#include <algorithm>
#include <cmath>

#include "battle/actions/hit_test_manager.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/target_search.h"
#include "battle/cards/card.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "records/card_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_action_ca.h"

namespace rail::battle {

namespace {

using AreaType = Enum_Cards::AttackAreaType;

// Half extents of the search rectangles: the height is shared by all searches, the two widths
// belong to the search for a nearest unit and to the search for all allies.
constexpr std::int64_t areaHalfHeight_SN = 100000;
constexpr std::int64_t singleSearchHalfWidth_SN = 240000;
constexpr std::int64_t allAllyHalfWidth_SN = 250000;
constexpr float nearestDropZ = 18;
constexpr float farthestDropZ = -7;

// Depth counts a tenth. Of equally near units the first wins.
Unit* NearestToDrop(const UnitList& units, float x, float z) {
    // Maps the drop's z to a field depth. 18 and above gives 0, -7 and below gives about -6.98,
    // and 5.5 gives 12.5 / -3.58, about -3.49.
    const float depth = (25 - (std::clamp(z, farthestDropZ, nearestDropZ) + 7)) / -3.58f;
    const auto distance = [&](const Unit* unit) {
        const engine::Vector3 place = PointSN{unit->x_SN, 0, unit->z_SN}.ExchangeToVector3();
        // A unit 2 away in x and 3 in depth scores 2.3 and so beats one at the same depth that is
        // 2.5 away in x.
        return std::abs(place.x - x) + 0.1f * std::abs(place.z - depth);
    };
    // For an empty list `min_element` returns the end, which must not be dereferenced.
    return units.empty() ? nullptr : *std::ranges::min_element(units, {}, distance);
}

}  // namespace

const UnitActionCA& CardTargeting::GetActionCA(const FactoryOrder& actionId, const CABase& card) {
    return GetReferenced<UnitActionCA>(*Peers().actionFactory, actionId.id, card, "actionId");
}

CardTargeting Card::ReadTargeting() const {
    // A card without an action aims with the defaults: zero reach and radius, allies as targets
    // and no filter.
    if (ca().actionId.id < 1) return {};
    const UnitActionCA& action = CardTargeting::GetActionCA(ca().actionId, ca());
    CardTargeting targeting = CardTargeting::From(action);
    // `From` leaves the tag unset, so the record's own radius counts unless the action asks for a
    // custom one.
    if (action.isCustomRadius) targeting.radiusTag = action.radiusTag;
    return targeting;
}

// Returns a full width, which `Aim` halves again: a radius of 30000 gives 60000. For a direction
// the whole reach is the width. Direction and self are settled first, so a radius tag has no
// effect on them.
std::int64_t Card::attackArea_SN() const {
    const AreaType area = ca().atkAreaType;
    if (area == AreaType::Direction) return _targeting->distance_SN;
    if (area == AreaType::Self) return 1;
    if (!_targeting->radiusTag.IsNull() && owner != nullptr && skillCA != nullptr) {
        return 2 * owner->property().GetSkillParam(skillCA->id, _targeting->radiusTag.View());
    }
    return area == AreaType::AllAlly ? 0 : 2 * _targeting->radius_SN;
}

// For these areas the x of a use is an offset from the owner, and callers add the owner's x to get
// a place on the field.
bool Card::IsTargetRelative() const {
    const AreaType area = ca().atkAreaType;
    return area == AreaType::AllAlly || area == AreaType::FixedArea || area == AreaType::Direction ||
           area == AreaType::Self;
}

std::int32_t Card::GetTargetMask() const { return GetTargetMask(_targeting->targetType); }

std::int32_t Card::GetTargetMask(Enum_Unit::TargetType targetType) const {
    return TargetSearch::MaskOf(targetType, *owner, owner->selfMask);
}

void Card::GetTargetList(UnitList& units, Enum_Unit::TargetType targetType, std::int64_t x_SN,
                         std::int64_t damageAreaSN) const {
    using enum Enum_Unit::TargetType;
    // The owner is taken without a hit test, so neither x nor width matters.
    if (targetType == Self) {
        units.assign(1, owner);
        return;
    }
    // `damageAreaSN` is used as a half width, so callers pass half of the area. The result
    // replaces what was in `units`.
    units = Peers().hitTests->HitTestRectReturnAll({.x_SN = x_SN,
                                                    .halfWidth_SN = damageAreaSN,
                                                    .halfHeight_SN = areaHalfHeight_SN,
                                                    .hitMask = GetTargetMask(targetType),
                                                    .fromSide = owner->Side(),
                                                    .isFindTarget = true});
    if (targetType == AllyExceptSelf || targetType == ExceptSelf) std::erase(units, owner);
    if (targetType == EnemyExceptSelf) std::erase(units, target.Get());
}

// The fixed-point x places the areas, while the float pair serves to find the nearest unit.
Card::TargetPosition Card::GetTargetPositionSN(float x, float z) { return Aim(SafeMath::FloatToSafeNumber(x), x, z); }

// Fills the target list and returns the point aimed at. The returned z is the same for every area;
// the dropped z counts just in the search for the nearest unit.
Card::TargetPosition Card::Aim(std::int64_t x_SN, float x, float z) {
    const GameSetting& setting = *Peers().setting;
    TargetPosition aimed{.x_SN = x_SN, .z_SN = setting.battleZCenterSN + setting.roleOffsetZ_SN};
    const std::int64_t half = attackArea_SN() / 2;
    const auto search = [&](std::int64_t halfWidth) {
        GetTargetList(_targetList, _targeting->targetType, aimed.x_SN, halfWidth);
    };
    // Filters before choosing, so that a unit the filter rejects can't win by being nearest.
    const auto findNearest = [&] {
        search(singleSearchHalfWidth_SN);
        FilterTargets(aimed.x_SN);
        return NearestToDrop(_targetList, x, z);
    };

    _targetList.clear();
    switch (ca().atkAreaType) {
        case AreaType::Direction:
            if (x_SN < owner->x_SN) aimed.direction = Direction::left;
            // The strip starts at the owner and its centre lies half a reach away. With the owner
            // at 100000 and a reach of 60000, aiming left puts the centre at 70000 and covers
            // 40000 to 100000.
            aimed.x_SN = owner->x_SN + Sign(aimed.direction) * half;
            search(half);
            break;
        case AreaType::FixedArea:
            aimed.x_SN = owner->x_SN;
            search(half);
            break;
        case AreaType::Self: SetTargetList(owner); break;
        case AreaType::Single: SetTargetList(findNearest()); break;
        case AreaType::VariableArea:
            // Holds the centre within reach of the owner: with the owner at 0 and a reach of
            // 80000, a drop at 120000 lands at 80000.
            aimed.x_SN =
                std::min(std::max(x_SN, owner->x_SN - _targeting->distance_SN), owner->x_SN + _targeting->distance_SN);
            search(half);
            break;
        case AreaType::AllAlly: search(allAllyHalfWidth_SN); break;
        case AreaType::TargetArea:
            // Searches again around the unit found. With none, the list is already empty and the
            // aim stays where the card was dropped.
            if (const Unit* nearest = findNearest()) {
                aimed.x_SN = nearest->x_SN;
                search(half);
            }
            break;
    }
    FilterTargets(aimed.x_SN);
    return aimed;
}

void Card::FilterTargets(std::int64_t x_SN) {
    if (!_targeting->isUseTargetFilter) return;
    // The filter reads from one list and writes to the other, so the found units are copied first.
    _candidates = _targetList;
    if (_targeting->isIgnoreInvisibleEnemy) {
        std::erase_if(_candidates,
                      [&](const Unit* unit) { return unit->isInvisible && unit->Side() != owner->Side(); });
    }
    Peers().units->GetTargetList(_candidates, _targetList, _targeting->filter, x_SN, owner);
}

void Card::RestoreTargetList(std::int64_t xSN, const String& iTargetUniqueId) {
    if (ca().startBuffId.id < 1) return;  // nothing else reads the list

    // A known unit is taken directly, whichever side it is on and without the filter. If it is no
    // longer there, the normal aiming below runs.
    if (ca().atkAreaType == AreaType::Single && !iTargetUniqueId.IsNullOrEmpty()) {
        for (const UnitList* side : Peers().units->GetUnitListByHitMask(allSidesMask)) {
            const auto found = std::ranges::find(*side, iTargetUniqueId, &Unit::uniqueId);
            if (found != side->end()) return SetTargetList(*found);
        }
    }
    // An offset of 0 has no side, so the owner's facing supplies one: a single unit to the left is
    // enough for `Aim` to choose left. This has to come before the owner's x is added.
    if (ca().atkAreaType == AreaType::Direction && xSN == 0) xSN = Sign(owner->direction());
    if (IsTargetRelative()) xSN += owner->x_SN;
    // No drop depth is passed in, so the nearest unit is judged from depth 0.
    Aim(xSN, SafeMath::SafeNumberToFloat(static_cast<double>(xSN)), nearestDropZ);
}

void Card::SetTargetList(Unit* unit) {
    _targetList.clear();
    if (unit != nullptr) _targetList.push_back(unit);
}

void Card::SetTargetList(std::span<Unit* const> list) {
    _candidates.assign(list.begin(), list.end());  // `list` may be the target list itself
    _targetList.swap(_candidates);
}

}  // namespace rail::battle
