/*
 * Parses a character's build from a flat list. One index moves through the values, so the reads
 * must stay in the list's order.
 */
#include "data/manager/character_sheets.h"

#include "base/error/exception.h"
#include "base/registry/convert.h"

namespace rail {

UnitBuild UnitBuild::Read(std::span<const Value> values) {
    // 8 leading values, 3 pieces of equipment with 2 + 6 × 2 = 14 values each, and the extra
    // skills: 8 + 42 + 1 = 51. Changing the size of either array changes this count.
    constexpr std::size_t expected = 51;
    if (values.size() != expected) {
        throw ParameterCountException("a character's build takes " + std::to_string(expected) + " values, not " +
                                      std::to_string(values.size()));
    }
    std::size_t next = 0;
    const auto id = [&] { return Convert<std::int32_t>::Unbox(values[next++]); };
    UnitBuild build;
    build.id = id();
    next += 3;  // skip the skill levels
    build.lv = id();
    build.awakeLv = id();
    build.vorantineLv = id();
    build.trustLv = id();
    for (Equipment& equipment : build.equipments) {
        equipment.id = id();
        equipment.lv = id();
        for (Slot& slot : equipment.slots) {
            slot.skillId = id();
            // The rolled value has 64 bits, so it can't go through `id`, which unboxes 32.
            slot.num_SN = Convert<std::int64_t>::Unbox(values[next++]);
        }
    }
    build.extraSkills = Convert<String>::Unbox(values[next]);
    return build;
}

}  // namespace rail
