#pragma once

#include <cstdint>
#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"

namespace rail {

// Which factory a record belongs to. Ids are unique in the whole game: each factory has a head of
// its own, and its records' ids are the head times `factoryItemMax` and what counts them.
class FactorySetting {
public:
    static constexpr std::int32_t factoryItemMax = 100000;

    FactorySetting();  // knows the heads that the descriptions of tables give

    // A name or head that is known already changes its partner.
    void Reg(const String& name, std::int32_t head);
    // By scripts; heads outside 100 to 999 are ignored.
    void RegFactoryIdOutside(const String& name, std::int32_t head);

    String GetFactoryName(std::int32_t id) const;  // null for an unknown head; throws for ids that no head can have
    std::int32_t GetIdHead(std::string_view name) const;  // -1 for an unknown name
    std::int32_t GetStartID(std::string_view name) const { return GetIdHead(name) * factoryItemMax; }

private:
    OrderedMap<String, std::int32_t> _name2ID;
    OrderedMap<std::int32_t, String> _ID2Name;
};

}  // namespace rail
