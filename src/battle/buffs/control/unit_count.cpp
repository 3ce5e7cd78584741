/*
 * Turns a centre unit and a radius into a UnitSearch, with sides judged from a separate owner.
 */
#include "battle/buffs/control/unit_count.h"

#include "battle/units/unit.h"

namespace rail::battle {

void FindUnitsAround(Unit& centre, Unit& owner, Enum_Unit::TargetType targetType, std::int64_t radius_SN,
                     const TargetFilter& filter, UnitList& found) {
    const PointSN point = centre.GetUnitOffsetPosition();
    // Emptied ahead of the early return, so that a search that finds nobody doesn't leave the
    // units of an earlier one.
    found.clear();
    if (radius_SN <= 0 || targetType == Enum_Unit::TargetType::Leader) return;  // counts and halos have no leader
    const UnitSearch search{.owner = owner,
                            .type = targetType,
                            .target = &centre,
                            .x_SN = point.x_SN,
                            .y_SN = point.y_SN,
                            .halfWidth_SN = radius_SN};
    search.Run(filter, found);
}

}  // namespace rail::battle
