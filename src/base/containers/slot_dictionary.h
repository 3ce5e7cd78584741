#pragma once

#include "base/containers/keyed_map.h"

namespace rail {

// Keeps its entries in slots and shows them in the slots' order. An addition takes the slot that
// was freed last, or else a new one at the end; so the order is that of additions until something
// is erased. Scripts, files and the simulation rely on that order.
//
// The dictionary may change while someone walks it; then what is added is visited only if its
// slot is still to come. A reference to an entry is good until the next addition.
template <class K, class V>
using SlotDictionary = KeyedMap<K, V, Gaps::Refill>;

}  // namespace rail
