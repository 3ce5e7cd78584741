#pragma once

// Counting the units around a carrier, for the kinds whose records have the columns of a target search.

#include "battle/buffs/control/unit_search.h"

namespace rail::battle {

// Sides are as `owner` sees them. A radius of 0 or less finds nobody.
std::int32_t CountUnitsAround(Unit& centre, Unit& owner, Enum_Unit::TargetType targetType, std::int64_t radius_SN,
                              const TargetFilter& filter);

template <class Record>
std::int32_t CountUnitsAround(Unit& centre, Unit& owner, const Record& ca) {
    return CountUnitsAround(centre, owner, ca.targetType, ca.radius_SN, SearchFilterOf(ca));
}

}  // namespace rail::battle
