#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/value/value.h"

namespace rail {

// The only place where one kind of value becomes another.

enum class Rounding : std::uint8_t {
    Truncate,    // casts in the game's own rules
    HalfToEven,  // arguments and members bound by name
};

// Numbers and bools; anything else throws InvalidCast, a number that doesn't fit Overflow.
std::int64_t ToInteger(const Value& value, Rounding rounding, std::int64_t lowest, std::int64_t highest);
std::uint64_t ToUnsigned(const Value& value, Rounding rounding, std::uint64_t highest);
double ToReal(const Value& value);
bool ToBool(const Value& value);  // numbers count as true unless 0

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

// How scripts convert, and how an argument is fitted that the functions above refuse: null and the
// undefined marker count as 0 or false, as a float the marker is NaN; a text is parsed, which may
// throw Format. For bool, the fixed-width integers, float and double.
template <class T>
T ConvertTo(const Value& value);
Value ConvertTo(ValueKind kind, const Value& value);  // to one of these kinds, or to text
inline bool IsConvertible(const Value& value) {
    return value.Kind() <= ValueKind::Text;
}  // no object, class or function

// What a value says of itself wherever it is shown: "True", "5", "undefined", an object's own text.
// Null says nothing and gives null.
String TextOf(const Value& value);
void AppendTextOf(std::string& out, const Value& value);
// For `Format`; the pattern is for numbers.
void AppendText(std::string& out, const Value& value, std::string_view pattern);

// "a text", "the number 5": how an error names the value that it refuses.
std::string Describe(const Value& value);

}  // namespace rail
