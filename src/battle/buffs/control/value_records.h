#pragma once

#include <cstdint>

#include "battle/buffs/buff_kind.h"

namespace rail {
class BuffRecordDataBaseCA;
class ClassRegistry;
}  // namespace rail

namespace rail::battle {

// The base of the instant buffs that measure a number and store it as a custom value of their action, where later buffs
// of the action read it by its tag.
class BuffRecordDataBase : public InstantBuff<BuffRecordDataBaseCA> {
public:
    // Adds if `isAddAttribute` or the record says so, else replaces. An empty tag stores nothing.
    void RecordData(std::int64_t valueSN, bool isAddAttribute = false);
};

void DescribeValueRecords(ClassRegistry& classes);
void DescribeCustomValues(ClassRegistry& classes);

}  // namespace rail::battle
