#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/registry/convert.h"
#include "base/text/string.h"
#include "records/enum_buff.h"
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
    AttributeName(Enum_Buff::DamageSource source);  // by a table look-up
    AttributeName(const Named<Enum_Buff::DamageSource>& column);
    AttributeName(std::string_view text);
    // Looks the text up once; the string then keeps the number, so a record's tag costs one load.
    AttributeName(const String& text) : _number(text.CachedNameNumber()) {
        if (_number-- != 0) return;
        *this = AttributeName(text.View());
        text.CacheNameNumber(static_cast<std::uint16_t>(_number + 1));
    }
    AttributeName(const char* text) : AttributeName(std::string_view(text)) {}

    std::string_view Text() const;
    std::optional<Enum_Buff::DamageSource> AsSource() const;  // the member of that name, if there is one
    constexpr std::size_t Number() const { return _number; }

    friend constexpr bool operator==(AttributeName, AttributeName) = default;

private:
    static constexpr int firstOfTeam = static_cast<int>(Enum_Unit::AttributeType::OriginalHp) + 1;
    static constexpr int firstOfCard = firstOfTeam + static_cast<int>(Enum_Unit::TeamAttritebuteType::MaxCost) + 1;

    std::uint16_t _number;
};

// Scripts name attributes by strings.
template <>
struct Convert<AttributeName> : Convert<String> {
    static Value Box(AttributeName name) { return Value(name.Text()); }
    static AttributeName Unbox(const Value& value) { return convert::TextOf(value); }
};

}  // namespace rail
