#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/value/value.h"

namespace rail {

// Shows who keeps objects alive. It follows registered data members, collections, the bus's managers and factories,
// live products and the tree of scene objects. It calls no getters.
class TypeGCTreeDumpCommand {
public:
    // Returns the shortest path from a root to each object of the type, such as "CBus.UIManager.panels[2]". A null
    // type lists nothing, but still counts.
    std::vector<std::string> Execute(std::span<const Value> roots, const Class* focusType);
    std::vector<std::string> Execute(std::span<const Value> roots, std::string_view focusTypeName);

    // The results of the last run. The counts are keyed by class name.
    std::string error;
    OrderedMap<std::string, std::int32_t> quoteCalculator;
    OrderedMap<std::string, std::int32_t> instanceCalculator;
};

}  // namespace rail
