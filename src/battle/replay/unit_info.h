#pragma once

#include <array>
#include <cstdint>

#include "base/text/string.h"

namespace rail::battle {

// One character of a replay record, with its progression and equipment. Ids of 0 and below mean none.
struct UnitInfo {
    struct SubStat {
        std::int32_t id = -1;  // of a skill
        std::int64_t numSN = 0;
        friend bool operator==(const SubStat&, const SubStat&) = default;
    };
    struct Equipment {
        std::int32_t id = -1;
        std::int32_t lv = 0;
        std::array<SubStat, 6> subStats;
        friend bool operator==(const Equipment&, const Equipment&) = default;
    };

    std::int32_t id = 0;
    std::int32_t unitViewId = -1;
    std::int32_t skill1Lv = 1;
    std::int32_t skill2Lv = 1;
    std::int32_t skill3Lv = 1;
    std::int32_t lv = 1;
    std::int32_t awakeLv = 0;
    std::int32_t vorantineLv = 0;
    std::int32_t trustLv = 0;
    std::array<Equipment, 3> equipments;
    std::int32_t card1Num = -1;  // -1: as many as the character's record says
    std::int32_t card2Num = -1;
    std::int32_t card3Num = -1;
    String extraSkills;          // "id,…|id,…"
    std::int32_t roleIndex = 0;  // not part of the replay string

    friend bool operator==(const UnitInfo&, const UnitInfo&) = default;
};

}  // namespace rail::battle
