#pragma once

#include <cstdint>
#include <string_view>

#include "base/text/string.h"
#include "records/enum_cards.h"
#include "records/enum_unit.h"

namespace rail {

template <class E>
class Named;

// An interned attribute name, so that lookups and comparisons use an integer. The members of the enums below have fixed
// numbers, so `AttributeType::Atk` costs nothing; any other string gets the next free number.
class AttributeName {
public:
    constexpr AttributeName(Enum_Unit::AttributeType attribute) : _number(static_cast<std::uint16_t>(attribute)) {}
    constexpr AttributeName(Enum_Unit::TeamAttritebuteType attribute)
        : _number(static_cast<std::uint16_t>(firstOfTeam + static_cast<int>(attribute))) {
        // The unit's and the team's CostRestore are the same attribute.
        if (attribute == Enum_Unit::TeamAttritebuteType::CostRestore) *this = Enum_Unit::AttributeType::CostRestore;
    }
    constexpr AttributeName(Enum_Cards::CardPropertyType attribute)
        : _number(static_cast<std::uint16_t>(firstOfCard + static_cast<int>(attribute))) {}
    AttributeName(const Named<Enum_Unit::AttributeType>& column);
    AttributeName(std::string_view text);
    AttributeName(const String& text) : AttributeName(text.View()) {}
    AttributeName(const char* text) : AttributeName(std::string_view(text)) {}

    std::string_view Text() const;
    constexpr std::size_t Number() const { return _number; }

    friend constexpr bool operator==(AttributeName, AttributeName) = default;

private:
    static constexpr int firstOfTeam = static_cast<int>(Enum_Unit::AttributeType::OriginalHp) + 1;
    static constexpr int firstOfCard = firstOfTeam + static_cast<int>(Enum_Unit::TeamAttritebuteType::MaxCost) + 1;

    std::uint16_t _number;
};

}  // namespace rail
