#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;

// How scripts read any value as a number, a truth or a text, how they add and how they compare.
// Nothing here fails on numbers and texts; what can't be converted at all throws as
// `ConvertTo` does, and a script can't catch that.
struct WideCast {
    // Towards zero. A text counts as the whole number that it spells, else as 0.
    static std::int32_t ToInt(const Value& value) {
        return value.Kind() == ValueKind::Int32 ? static_cast<std::int32_t>(value.Integer()) : ToIntSlowly(value);
    }
    static std::uint32_t ToUint(const Value& value);
    // What is no number gives NaN, null included.
    static double ToDouble(const Value& value) {
        return value.Kind() == ValueKind::Double ? value.Real() : ToDoubleSlowly(value);
    }
    static float ToFloat(const Value& value);
    static double getDouble(const Value& value);
    // A text is true unless it is empty, an object always.
    static bool ToBoolean(const Value& value) {
        return value.Kind() == ValueKind::Bool ? value.Bool() : ToBooleanSlowly(value);
    }

    static double add(double one, double two) { return one + two; }
    // The script's "+": joins texts, wraps the sum of two ints, adds all else as floating numbers.
    static Value add(const Value& one, const Value& two);
    // The script's "==", for which 1 equals 1.0 and "1", and null the undefined value.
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
    // With "0x" anywhere in the text the rest is read as hexadecimal digits.
    static std::int32_t string2Int(const String& text);
    static std::uint32_t string2Uint(const String& text);

    // Multiplies numbers that are kept in ten-thousandths.
    static std::int32_t snMul(std::int32_t one, std::int32_t two);

    // Clamps to the nearest bound, but sends +infinity to the lowest int; NaN gives 0.
    static std::int32_t Truncate(double number);

private:
    static std::int32_t ToIntSlowly(const Value& value);
    static double ToDoubleSlowly(const Value& value);
    static bool ToBooleanSlowly(const Value& value);
};

}  // namespace rail::as3r
