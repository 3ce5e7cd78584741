#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;

// The scripts' implicit conversions, addition and comparison. They never fail on numbers and strings. Other
// unconvertible values throw as in `ConvertTo`, which scripts can't catch.
struct WideCast {
    // Truncates towards zero. A string that isn't an integer gives 0.
    static std::int32_t ToInt(const Value& value) {
        return value.Kind() == ValueKind::Int32 ? static_cast<std::int32_t>(value.Integer()) : ToIntSlowPath(value);
    }
    static std::uint32_t ToUint(const Value& value);
    // Non-numbers, including null, give NaN.
    static double ToDouble(const Value& value) {
        return value.Kind() == ValueKind::Double ? value.Real() : ToDoubleSlowPath(value);
    }
    static float ToFloat(const Value& value);
    static double getDouble(const Value& value);
    // Objects and non-empty strings are true.
    static bool ToBoolean(const Value& value) {
        return value.Kind() == ValueKind::Bool ? value.Bool() : ToBooleanSlowPath(value);
    }

    static double add(double one, double two) { return one + two; }
    // The script's "+": concatenates strings, adds two ints with wraparound, and adds anything else as floating point.
    static Value add(const Value& one, const Value& two);
    // The script's "==": 1 equals 1.0 and "1", and null equals undefined.
    static bool CompareAnyType(const Value& one, const Value& two);
    static bool CompareStringAndObject(const String& text, const Value& value);

    static String ObjectToString(const Value& value, bool convertNullToString = false);
    static String join(std::span<const Value> values, std::string_view separator);
    static Value ObjectToASArray(const Value& value);
    static Shared<AS3Array> CSArrayToASArray(const Value& list);

    static bool isType(const Value& value, const Class& type);
    static bool isType(const Class& from, const Class& to);

    static double DoubleTryParse(const String& text);
    static double parseFloat(const String& text) { return DoubleTryParse(text); }
    static float string2Float(const String& text);
    // If the string contains "0x", the rest is parsed as hex.
    static std::int32_t string2Int(const String& text);
    static std::uint32_t string2Uint(const String& text);

    // Multiplies fixed-point numbers scaled by 10000.
    static std::int32_t snMul(std::int32_t one, std::int32_t two);

    // Saturates, except that +infinity gives the minimum int. NaN gives 0.
    static std::int32_t Truncate(double number);

private:
    static std::int32_t ToIntSlowPath(const Value& value);
    static double ToDoubleSlowPath(const Value& value);
    static bool ToBooleanSlowPath(const Value& value);
};

// The value as a string for a message; null gives "null".
inline std::string TextOrNull(const Value& value) { return WideCast::ObjectToString(value, true).Str(); }

}  // namespace rail::as3r
