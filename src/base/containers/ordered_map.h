#pragma once

#include "base/containers/keyed_map.h"

namespace rail {

// Keeps its entries in the order in which they were added. A value that is replaced keeps its place;
// a key that was erased and comes again goes to the end.
//
// The map may change while someone walks it: what is added is still visited, what is erased no
// more. A reference to an entry is good until the next addition.
template <class K, class V>
using OrderedMap = KeyedMap<K, V, Gaps::Close>;

}  // namespace rail
