/*
 * Gathers units by their relation to an owner, and measures and compares them, so that users of
 * these functions share one set of rules. An empty optional means that the question doesn't apply,
 * and the caller decides what follows from that.
 */
#include "battle/card_ai/card_ai_units.h"

#include "battle/actions/target_search.h"
#include "battle/cards/card_targeting.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"

namespace rail::battle {

void CollectUnitsAround(Unit& owner, Enum_Unit::TargetType targetType, std::int32_t otherMask, UnitList& units) {
    using enum Enum_Unit::TargetType;
    if (targetType == Self) return units.assign(1, &owner);

    units.clear();
    for (const UnitList* side :
         Peers().units->GetUnitListByHitMask(TargetSearch::MaskOf(targetType, owner, otherMask))) {
        units.insert(units.end(), side->begin(), side->end());
    }
    // Sides are appended whole, so single units can only be taken out afterwards.
    if (targetType == AllyExceptSelf || targetType == ExceptSelf) std::erase(units, &owner);
    // Here the unit left out is the current target of the owner's controller, not the owner.
    // Without a controller, nobody is left out.
    if (targetType == EnemyExceptSelf && owner.controller != nullptr) std::erase(units, owner.controller->Target());
}

std::optional<std::int64_t> MeasureAttribute(const Unit& unit, AttributeName attribute, NumType numberType) {
    if (numberType == NumType::Number) return unit.property().GetValueSN(attribute);
    if (numberType == NumType::Percent && attribute == Attribute::CurrentHp) return unit.property().GetHpPercentSN();
    return std::nullopt;
}

std::optional<bool> MeetsThreshold(std::int64_t valueSN, Enum_Buff::Condition condition, std::int64_t threshold_SN) {
    switch (condition) {
        case Enum_Buff::Condition::Greater: return valueSN > threshold_SN;
        case Enum_Buff::Condition::Less: return valueSN < threshold_SN;
        // The bounds are strict: at a threshold of 500, a value of 500 meets `Equal` but neither
        // `Greater` nor `Less`.
        case Enum_Buff::Condition::Equal: return valueSN == threshold_SN;
        default: return std::nullopt;
    }
}

}  // namespace rail::battle
