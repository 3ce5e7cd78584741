#pragma once

// The search for units that several kinds share: a side, a rectangle and the filter columns of their records.

#include <cstdint>

#include "battle/units/target_filter.h"

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

struct UnitSearch {
    // Replaces `result`. "Self" and "Leader" name their unit wherever it stands.
    void Run(const TargetFilter& filter, UnitList& result) const;

    Unit& owner;  // sides are as it sees them
    Enum_Unit::TargetType type;
    const Unit* target = nullptr;  // left out by "EnemyExceptSelf"
    std::int64_t x_SN = 0;
    std::int64_t y_SN = 0;
    std::int64_t halfWidth_SN = 0;
    std::int64_t halfHeight_SN = 10'0000;
    bool isFindTarget = false;  // these two as in `HitQuery`
    bool isForce = false;
};

// The kinds that pass a buff on to the units found, to a card, to summons or to the team.
void DescribeSearchAndRouting(ClassRegistry& classes);

}  // namespace rail::battle
