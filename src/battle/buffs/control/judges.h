#pragma once

// Judges are instant buffs that test one condition and answer `branch::yes` or `branch::no` to their tree. A kind is
// an overload of `Holds` for its record, and a `RAIL_JUDGE` line after it.

#include <cstdint>

#include "battle/buffs/buff_kind.h"
#include "core/hotpatch/hot_patch.h"

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The comparison that a record names. Any other name is false.
constexpr bool Compares(std::int64_t value, Enum_Buff::JudgeType type, std::int64_t limit) {
    using enum Enum_Buff::JudgeType;
    return type == Greater ? value > limit : type == Less ? value < limit : type == Equal && value == limit;
}

// For the kinds that read any other name as "Greater".
constexpr bool ComparesOrExceeds(std::int64_t value, Enum_Buff::JudgeType type, std::int64_t limit) {
    using enum Enum_Buff::JudgeType;
    return Compares(value, type == Less || type == Equal ? type : Greater, limit);
}

// A macro, because the hot-patch line needs the kind's own name.
#define RAIL_JUDGE(KIND)                                     \
    class KIND : public InstantBuff<KIND##CA> {              \
        std::int32_t OnStart(BuffCarrier& target) override { \
            HOT_PATCH_UPPER(KIND, OnStart, target);          \
            BuffBase::OnStart(target);                       \
            return branch::Of(Holds(ca(), *this, target));   \
        }                                                    \
    }

void DescribeUnitJudges(ClassRegistry& classes);
void DescribeCardJudges(ClassRegistry& classes);

}  // namespace rail::battle
