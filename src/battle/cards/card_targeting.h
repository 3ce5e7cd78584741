#pragma once

#include <cstdint>

#include "battle/units/target_filter.h"

namespace rail {
class CABase;
class UnitActionCA;
}  // namespace rail

namespace rail::battle {

// How a card aims, read once from its unit action's record or from its own.
struct CardTargeting {
    template <class Record>
    static CardTargeting From(const Record& ca) {
        TargetFilter filter = UnlimitedFilterOf(ca);
        filter.compareType = ca.tagType;
        filter.targetCount = ca.targetCount;
        return {
            .distance_SN = ca.distance_SN,
            .radius_SN = ca.radius_SN,
            .targetType = ca.targetType,
            .isUseTargetFilter = ca.isUseTargetFilter,
            .isIgnoreInvisibleEnemy = ca.isIgnoreInvisibleEnemy,
            .filter = filter,
        };
    }
    static const UnitActionCA& GetActionCA(const FactoryOrder& actionId, const CABase& card);  // throws for none

    std::int64_t distance_SN = 0;  // the reach
    std::int64_t radius_SN = 0;
    String radiusTag;  // when set, the owner's skill parameter of this name is the radius
    Enum_Unit::TargetType targetType = Enum_Unit::TargetType::Ally;
    bool isUseTargetFilter = false;
    bool isIgnoreInvisibleEnemy = false;
    TargetFilter filter;
};

inline constexpr std::int32_t allSidesMask = 7;

}  // namespace rail::battle
