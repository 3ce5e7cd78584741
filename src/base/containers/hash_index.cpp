/*
 * Implements a hash table with open addressing and linear probing. Add grows the table before it
 * fills up, so an empty slot remains to end a probe, and Remove closes the gap it makes instead of
 * leaving a marker. Slots keep the hash, which lets Reserve redistribute them without knowing the
 * keys.
 */
#include "base/containers/hash_index.h"

#include <algorithm>
#include <bit>

namespace rail {

void HashIndex::Reserve(std::size_t count) {
    const std::size_t wanted = std::bit_ceil(std::max<std::size_t>(16, count + count / 3 + 1));
    if (wanted <= _slots.size()) return;
    std::vector<Slot> old(wanted);
    old.swap(_slots);
    _mask = wanted - 1;
    _shift = 32 - std::countr_zero(wanted);
    for (const Slot slot : old) {
        if (slot.position != none) Place(slot);
    }
}

void HashIndex::Add(std::uint32_t hash, std::uint32_t position) {
    // With 16 slots the twelfth entry triggers growth: 12 + 4 + 1 = 17 rounds up to 32.
    if (++_count >= _slots.size() / 4 * 3) Reserve(_count);
    Place({.hash = hash, .position = position});
}

void HashIndex::Remove(std::uint32_t hash, std::uint32_t position) {
    std::size_t gap = Home(hash);
    while (_slots[gap].position != position) gap = (gap + 1) & _mask;

    // Backward-shift deletion: move displaced entries into the gap, so that no probe ends early.
    for (std::size_t at = (gap + 1) & _mask; _slots[at].position != none; at = (at + 1) & _mask) {
        const std::size_t wayFromHome = (at - Home(_slots[at].hash)) & _mask;
        const std::size_t wayFromGap = (at - gap) & _mask;
        // The entry's home lies after the gap, so a probe for it would not pass the gap. With home
        // 5, slot 6 and gap 4, 1 < 2 leaves it in place.
        if (wayFromHome < wayFromGap) continue;
        _slots[gap] = _slots[at];
        gap = at;
    }
    _slots[gap] = {};
    --_count;
}

void HashIndex::Clear() {
    std::ranges::fill(_slots, Slot());
    _count = 0;
}

void HashIndex::Place(Slot slot) {
    std::size_t at = Home(slot.hash);
    while (_slots[at].position != none) at = (at + 1) & _mask;
    _slots[at] = slot;
}

}  // namespace rail
