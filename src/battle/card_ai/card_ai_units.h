#pragma once

#include <cstdint>
#include <optional>

#include "battle/units/target_filter.h"

// How the card AI's conditions and logic nodes find and measure units.
namespace rail::battle {

// Replaces `units` by the living units that `targetType` means for `owner`, side by side.
// `otherMask` gives the sides for a type that names none.
void CollectUnitsAround(Unit& owner, Enum_Unit::TargetType targetType, std::int32_t otherMask, UnitList& units);

// The attribute itself for `Number`, the share of the maximum for "CurrentHp" as a `Percent`, else nothing.
std::optional<std::int64_t> MeasureAttribute(const Unit& unit, AttributeName attribute, NumType numberType);

// For `Greater`, `Less` and `Equal`; nothing for the conditions that have no threshold.
std::optional<bool> MeetsThreshold(std::int64_t valueSN, Enum_Buff::Condition condition, std::int64_t threshold_SN);

}  // namespace rail::battle
