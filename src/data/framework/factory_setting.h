#pragma once

#include <cstdint>
#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"

namespace rail {

// Maps record ids to factories. Ids are globally unique: each factory has its own prefix (its "head"), and an id is
// head * `factoryItemMax` + a running number.
class FactorySetting {
public:
    static constexpr std::int32_t factoryItemMax = 100000;

    FactorySetting();  // starts with the heads defined in records/

    // Overwrites any existing mapping of the name or the head.
    void Reg(const String& name, std::int32_t head);
    // For scripts. Heads outside 100 to 999 are ignored.
    void RegFactoryIdOutside(const String& name, std::int32_t head);

    String GetFactoryName(std::int32_t id) const;         // null for an unknown head; throws if the id is out of range
    std::int32_t GetIdHead(std::string_view name) const;  // -1 for an unknown name
    std::int32_t GetStartID(std::string_view name) const { return GetIdHead(name) * factoryItemMax; }

private:
    OrderedMap<String, std::int32_t> _name2ID;
    OrderedMap<std::int32_t, String> _ID2Name;
};

}  // namespace rail
