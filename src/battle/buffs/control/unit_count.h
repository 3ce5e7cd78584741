#pragma once

// Finding and counting the units around a carrier, for the kinds whose records have the columns of a target search.

#include "battle/buffs/control/unit_search.h"

namespace rail::battle {

// Sides are as `owner` sees them. A radius of 0 or less finds nobody.
void FindUnitsAround(Unit& centre, Unit& owner, Enum_Unit::TargetType targetType, std::int64_t radius_SN,
                     const TargetFilter& filter, UnitList& found);

template <class Record>
std::int32_t CountUnitsAround(Unit& centre, Unit& owner, const Record& ca) {
    UnitList found;
    FindUnitsAround(centre, owner, ca.targetType, ca.radius_SN, UnlimitedFilterOf(ca), found);
    return static_cast<std::int32_t>(found.size());
}

}  // namespace rail::battle
