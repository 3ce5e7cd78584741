#include "battle/buffs/control/unit_count.h"

#include "battle/units/unit.h"

namespace rail::battle {

std::int32_t CountUnitsAround(Unit& centre, Unit& owner, Enum_Unit::TargetType targetType, std::int64_t radius_SN,
                              const TargetFilter& filter) {
    const PointSN point = centre.GetUnitOffsetPosition();
    if (radius_SN <= 0 || targetType == Enum_Unit::TargetType::Leader) return 0;  // only searches know the leader
    const UnitSearch search{.owner = owner,
                            .type = targetType,
                            .target = &centre,
                            .x_SN = point.x_SN,
                            .y_SN = point.y_SN,
                            .halfWidth_SN = radius_SN};
    UnitList kept;
    search.Run(filter, kept);
    return static_cast<std::int32_t>(kept.size());
}

}  // namespace rail::battle
