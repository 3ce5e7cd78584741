#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/value/value.h"

namespace rail {

// All conversions between value kinds.

enum class Rounding : std::uint8_t {
    Truncate,    // for casts in game logic
    HalfToEven,  // for reflected arguments and members
};

// Accept numbers and bools. Throw InvalidCastException for other kinds and OverflowException if out of range.
std::int64_t ToInteger(const Value& value, Rounding rounding, std::int64_t lowest, std::int64_t highest);
std::uint64_t ToUnsigned(const Value& value, Rounding rounding, std::uint64_t highest);
double ToReal(const Value& value);
bool ToBool(const Value& value);  // any non-zero number is true

template <class T>
T ToNumber(const Value& value, Rounding rounding = Rounding::HalfToEven) {
    using Limits = std::numeric_limits<T>;
    if (value.Kind() == Value::KindOfNumber<T>()) {
        if constexpr (std::is_floating_point_v<T>) return static_cast<T>(value.Real());
        return static_cast<T>(value.Integer());
    }
    if constexpr (std::is_same_v<T, bool>) {
        return ToBool(value);
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(ToReal(value));
    } else if constexpr (std::is_signed_v<T>) {
        return static_cast<T>(ToInteger(value, rounding, Limits::min(), Limits::max()));
    } else {
        return static_cast<T>(ToUnsigned(value, rounding, Limits::max()));
    }
}

// Lenient conversion to bool, the fixed-width integers, float or double, as scripts do it. Null and undefined become 0
// or false, except that undefined is NaN as a float. Strings are parsed, which may throw FormatException.
template <class T>
T ConvertTo(const Value& value);
Value ConvertTo(ValueKind kind, const Value& value);  // to one of those kinds or to a string
inline bool IsConvertible(const Value& value) {
    return value.Kind() <= ValueKind::Text;
}  // not an object, class or function

// The display string: "True", "5", "undefined", or an object's `ToText`. Returns null for null.
String TextOf(const Value& value);
void AppendTextOf(std::string& out, const Value& value);
// For `Format`. The pattern applies to numbers.
void AppendText(std::string& out, const Value& value, std::string_view pattern);

// Describes a value for an error message, such as "the number 5".
std::string Describe(const Value& value);

}  // namespace rail
