#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "battle/units/attribute_name.h"
#include "battle/units/unit_enums.h"
#include "records/unit_tag_fvo.h"

namespace rail::battle {

class Unit;

using UnitList = std::vector<Unit*>;
using TagList = std::span<const UnitTagFVO>;  // a record's list converts to it

// A rule for choosing among candidates, in the order in which `UnitManager::GetTargetList` applies it.
// The default keeps all of them.
struct TargetFilter {
    Enum_Unit::Stance filterStance = Enum_Unit::Stance::DeafaultStance;  // formation row
    Enum_Unit::Position filterPos = Enum_Unit::Position::DefaultPos;     // nearest or farthest along x
    bool isAimSelf = false;                                              // only units that target the owner

    std::int32_t buffTypeId = -1;  // above 0: only carriers of this buff type; `buffId` is then ignored
    std::int32_t buffId = -1;      // above 0: only units whose level of this buff compares as follows
    Enum_Buff::JudgeType buffJudgeType = Enum_Buff::JudgeType::Equal;
    std::int32_t buffLevel = 0;
    Enum_Buff::Condition buffCondition = Enum_Buff::Condition::All;  // Greater or Less sorts by that level

    Enum_Buff::Condition condition = Enum_Buff::Condition::All;
    AttributeName attType = Attribute::HpMax;
    NumType numberType = NumType::Number;  // Percent compares hit point ratios
    std::int64_t numberSN = 0;             // the threshold of Greater and Less
    TagList tagList;
    Enum_Buff::CheckTagType compareType = Enum_Buff::CheckTagType::Or;

    std::int32_t targetCount = 0;  // 0 or less: 99
    bool isRandom = false;         // drops surplus targets at random, not from the end
};

// The filter that a record's search columns describe, without a limit on the number of units.
template <class Record>
TargetFilter UnlimitedFilterOf(const Record& ca) {
    TargetFilter filter{
        .filterStance = ca.filterStance,
        .filterPos = ca.filterPosition,
        .isAimSelf = ca.isAimSelf,
        .condition = ca.condition,
        .attType = ca.attributeType,
        .numberType = ca.numberType,
        .numberSN = ca.number_SN,
        .tagList = ca.targetTagList,
    };
    if constexpr (requires { ca.filterBuffFO; }) {  // the buff table has its own names for these columns
        filter.buffTypeId = ca.filterBuffTypeFO.id;
        filter.buffId = ca.filterBuffFO.id;
        filter.buffJudgeType = ca.filterBuffJudgeType;
        filter.buffLevel = ca.filterBuffLevel;
    } else {
        filter.buffTypeId = ca.buffTypeFO.id;
        filter.buffId = ca.buffFO.id;
        filter.buffJudgeType = ca.buffJudgeType;
        filter.buffLevel = ca.buffLevel;
    }
    return filter;
}

}  // namespace rail::battle
