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
        return {
            .distance_SN = ca.distance_SN,
            .radius_SN = ca.radius_SN,
            .targetType = ca.targetType,
            .isUseTargetFilter = ca.isUseTargetFilter,
            .isIgnoreInvisibleEnemy = ca.isIgnoreInvisibleEnemy,
            .filter = {.filterStance = ca.filterStance,
                       .filterPos = ca.filterPosition,
                       .isAimSelf = ca.isAimSelf,
                       .buffTypeId = ca.buffTypeFO.id,
                       .buffId = ca.buffFO.id,
                       .buffJudgeType = ca.buffJudgeType,
                       .buffLevel = ca.buffLevel,
                       .condition = ca.condition,
                       .attType = ca.attributeType,
                       .numberType = ca.numberType,
                       .numberSN = ca.number_SN,
                       .tagList = ca.targetTagList,
                       .compareType = ca.tagType,
                       .targetCount = ca.targetCount},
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

// The sides that a target type means for `owner`; `otherwise` for a type that names none, such as `Leader`.
std::int32_t TargetSideMask(Enum_Unit::TargetType targetType, const Unit& owner, std::int32_t otherwise);

}  // namespace rail::battle
