#pragma once

#include <cstdint>
#include <limits>

namespace rail::battle {

// Visits the 54 numbers of a `UnitInfo` in the order that replay strings and the scripts' `AddRole` have them.
void UnitInfoNumbers(auto& fields, auto& role) {
    constexpr std::int32_t maxCardsPerSkill = 999;  // each one is created when the battle starts
    constexpr std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
    fields.Field("id", role.id);
    fields.Field("unitViewId", role.unitViewId);
    fields.Field("skill1Lv", role.skill1Lv);
    fields.Field("skill2Lv", role.skill2Lv);
    fields.Field("skill3Lv", role.skill3Lv);
    fields.Field("lv", role.lv);
    fields.Field("awakeLv", role.awakeLv);
    fields.Field("vorantineLv", role.vorantineLv);
    fields.Field("trustLv", role.trustLv);
    for (auto& equipment : role.equipments) {
        fields.Field("equipment id", equipment.id);
        fields.Field("equipment level", equipment.lv);
        for (auto& subStat : equipment.subStats) {
            fields.Field("sub-stat id", subStat.id);
            fields.Field("sub-stat value", subStat.numSN);
        }
    }
    fields.Field("card1Num", role.card1Num, lowest, maxCardsPerSkill);
    fields.Field("card2Num", role.card2Num, lowest, maxCardsPerSkill);
    fields.Field("card3Num", role.card3Num, lowest, maxCardsPerSkill);
}

}  // namespace rail::battle
