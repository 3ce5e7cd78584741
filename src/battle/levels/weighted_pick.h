#pragma once

#include <cstdint>
#include <span>

#include "battle/flow/safe_math.h"

namespace rail::battle {

// Picks one of the entries by their `weight`, with one draw from the battle stream; a single entry needs no draw.
// Returns null for an empty list. The first entry whose running sum reaches the draw wins, so the first one is a little
// more likely than its weight says; recorded battles depend on that.
template <class Entry>
const Entry* PickWeighted(std::span<const Entry> entries) {
    if (entries.size() <= 1) return entries.empty() ? nullptr : &entries.front();
    std::int64_t total = 0;
    for (const Entry& entry : entries) total += entry.weight;
    const std::int64_t drawn = SafeMath::Multiplication(total, SafeMath::RandomSN(SRandom::RandomType::battle));
    std::int64_t sum = 0;
    for (const Entry& entry : entries) {
        sum += entry.weight;
        if (sum >= drawn) return &entry;
    }
    return nullptr;
}

}  // namespace rail::battle
