#pragma once

#include "base/containers/keyed_map.h"

namespace rail {

// A map that iterates in slot order. An insertion takes the most recently freed slot, or appends one, so this is
// insertion order until something is erased. Scripts, files and the simulation rely on that order.
//
// The map may be modified during iteration; an added entry is visited only if its slot is still ahead. An insertion
// invalidates references to entries.
template <class K, class V>
using SlotDictionary = KeyedMap<K, V, Gaps::Refill>;

}  // namespace rail
