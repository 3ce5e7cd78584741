#pragma once

#include "base/containers/keyed_map.h"

namespace rail {

// A map that iterates in insertion order. Replacing a value keeps its position; a key that is erased and added again
// moves to the end.
//
// The map may be modified during iteration: added entries are visited, erased ones are not. An insertion invalidates
// references to entries.
template <class K, class V>
using OrderedMap = KeyedMap<K, V, Gaps::Close>;

}  // namespace rail
