#pragma once

#include <cstdint>

#include "battle/units/target_filter.h"

namespace rail::battle {

// The target filter that actions and bullet events share: the units in a rectangle, narrowed by the record's rule.
struct TargetSearch {
    // The sides that a target type means for `owner`; `otherwise` for a type that names none.
    static std::int32_t MaskOf(Enum_Unit::TargetType type, const Unit& owner, std::int32_t otherwise);

    template <class Record>
    void Run(const Record& ca, UnitList& result) const {
        TargetFilter filter = UnlimitedFilterOf(ca);
        filter.targetCount = ca.targetCount;
        Select(filter, {ca.halfWidth_SN, ca.halfHeight_SN, ca.isIgnoreInvisibleEnemy}, result);
    }

    Unit& owner;
    Enum_Unit::TargetType type;
    std::int32_t mask = 0;
    std::int64_t x_SN = 0;  // the rectangle's centre
    std::int64_t y_SN = 0;
    std::int64_t referenceX_SN = 0;  // what "nearest" and "farthest" are measured from
    const Unit* target = nullptr;    // left out by `EnemyExceptSelf`
    const String* onlyId = nullptr;  // keeps only the unit with this unique id

private:
    struct Area {
        std::int64_t halfWidth_SN;
        std::int64_t halfHeight_SN;
        bool isIgnoreInvisibleEnemy;
    };

    void Select(const TargetFilter& filter, const Area& area, UnitList& result) const;
};

}  // namespace rail::battle
