/*
 * Converts dynamic script values to C++ numbers, booleans, text and arrays, and builds the
 * scripts' addition and equality on those conversions. The header's inline functions answer one
 * kind each and pass the rest to the slow paths here, which settle text themselves and leave most
 * other kinds to ConvertTo. Nothing is kept between calls, so their order doesn't matter.
 */
#include "script/dynamic/wide_cast.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "base/registry/value_class.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

namespace {

// Suits integers only: for a floating-point type, min() is the smallest positive normal value.
template <class T>
constexpr T lowest = std::numeric_limits<T>::min();
template <class T>
constexpr T highest = std::numeric_limits<T>::max();

// Parses the digits that remain after removing every "0x".
std::uint32_t ParseHexadecimal(std::string_view text) {
    std::string digits;
    // "0x1F" leaves "1F", which gives 31, and "10x2" leaves "12", which gives 18.
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t mark = std::min(text.find("0x", at), text.size());
        digits += text.substr(at, mark - at);
        at = mark + 2;
    }
    const std::string message = "expected a hexadecimal number of 32 bits, got \"" + std::string(text) + "\"";
    std::uint32_t number = 0;
    const char* end = digits.data() + digits.size();
    const auto read = std::from_chars(digits.data(), end, number, 16);
    // Tested first because the next check would also catch an overflow. That one rejects empty
    // digits, a minus sign and trailing text such as "0x1G".
    if (read.ec == std::errc::result_out_of_range) throw OverflowException(message);
    if (read.ec != std::errc() || read.ptr != end) throw FormatException(message);
    return number;
}

}  // namespace

std::int32_t WideCast::Truncate(double number) {
    // NaN fails both range tests below and would reach the cast, which is undefined for it. Those
    // tests leave the cast only values strictly between -2^31 and 2^31: 3e9 gives 2147483647, and
    // -2.7 gives -2.
    if (std::isnan(number)) return 0;
    if (number >= 0x1p31) return std::isinf(number) ? lowest<std::int32_t> : highest<std::int32_t>;
    return number <= -0x1p31 ? lowest<std::int32_t> : static_cast<std::int32_t>(number);
}

std::int32_t WideCast::ToIntSlowPath(const Value& value) {
    switch (value.Kind()) {
        case ValueKind::Double: return Truncate(value.Real());
        // Goes straight to TryParse, without the "0x" handling that ToUint gets from string2Uint.
        case ValueKind::Text: return TryParse<std::int32_t>(value.TextView()).value_or(0);
        default: return ConvertTo<std::int32_t>(value);
    }
}

std::uint32_t WideCast::ToUint(const Value& value) {
    switch (value.Kind()) {
        case ValueKind::UInt32: return static_cast<std::uint32_t>(value.Integer());
        case ValueKind::Double: {
            const double number = value.Real();
            // Negated so that NaN enters too and gives 0. Negative numbers are truncated as signed
            // and then wrap: -1.5 becomes -1, then 4294967295.
            if (!(number >= 0)) return static_cast<std::uint32_t>(Truncate(number));
            return number >= 0x1p32 ? highest<std::uint32_t> : static_cast<std::uint32_t>(number);
        }
        case ValueKind::Text: return string2Uint(value.Text());
        default: return ConvertTo<std::uint32_t>(value);
    }
}

double WideCast::ToDoubleSlowPath(const Value& value) {
    if (value.Kind() == ValueKind::Text) return TryParse<double>(value.TextView()).value_or(std::nan(""));
    // Null and unconvertible values are caught before ConvertTo, so they give NaN.
    return value.IsNull() || !IsConvertible(value) ? std::nan("") : ConvertTo<double>(value);
}

float WideCast::ToFloat(const Value& value) {
    if (value.Kind() == ValueKind::Text) return TryParse<float>(value.TextView()).value_or(std::nanf(""));
    return value.IsNull() || !IsConvertible(value) ? std::nanf("") : ConvertTo<float>(value);
}

double WideCast::getDouble(const Value& value) { return ConvertTo<double>(value); }

bool WideCast::ToBooleanSlowPath(const Value& value) {
    // Only emptiness counts, so "0" and "false" are true.
    if (value.Kind() == ValueKind::Text) return !value.TextView().empty();
    return !IsConvertible(value) || ConvertTo<bool>(value);
}

Value WideCast::add(const Value& one, const Value& two) {
    const ValueKind kind = one.Kind(), otherKind = two.Kind();
    if (kind == ValueKind::Int32 && otherKind == ValueKind::Int32) {
        return static_cast<std::int32_t>(one.Integer()) + static_cast<std::int32_t>(two.Integer());
    }
    // Null counts as text, so null + 1 gives "null1". An unconvertible operand also forces
    // concatenation, which keeps such values away from ConvertTo below.
    const auto isText = [](ValueKind given) { return given == ValueKind::Text || given == ValueKind::Null; };
    if (isText(kind) || isText(otherKind) || !IsConvertible(one) || !IsConvertible(two)) {
        return String(ObjectToString(one, true), ObjectToString(two, true));
    }
    return ConvertTo<double>(one) + ConvertTo<double>(two);
}

bool WideCast::CompareAnyType(const Value& one, const Value& two) {
    const ValueKind kind = one.Kind(), otherKind = two.Kind();
    // Relies on the order of ValueKind, with null and undefined at its low end. Settling them
    // first means that null equals neither 0 nor false.
    const auto isNothing = [](ValueKind given) { return given <= ValueKind::Undefined; };
    if (isNothing(kind) || isNothing(otherKind)) return isNothing(kind) && isNothing(otherKind);
    // Compares the text, not the number: 1 equals "1" but not "1.0".
    if (kind == ValueKind::Text || otherKind == ValueKind::Text) return TextOf(one) == TextOf(two);

    const auto isNumber = [](ValueKind given) { return given == ValueKind::Int32 || given == ValueKind::Double; };
    if (kind != otherKind && isNumber(kind) && isNumber(otherKind)) return ToDouble(one) == ToDouble(two);
    return one == two;
}

bool WideCast::CompareStringAndObject(const String& text, const Value& value) {
    // Null text matches null and undefined. Other text never matches null, but is compared with
    // the text of undefined.
    if (text.IsNull()) return value.IsNull() || value.IsUndefined();
    return !value.IsNull() && TextOf(value) == text;
}

String WideCast::ObjectToString(const Value& value, bool convertNullToString) {
    return convertNullToString && value.IsNull() ? String("null") : TextOf(value);
}

String WideCast::join(std::span<const Value> values, std::string_view separator) {
    std::string text;
    for (const Value& value : values) {
        if (&value != values.data()) text += separator;
        if (value.IsNull()) text += "null";
        AppendTextOf(text, value);
    }
    return text;
}

Value WideCast::ObjectToASArray(const Value& value) {
    // A native list is copied into a new array, so later additions to one don't show in the other.
    // Null and an AS3Array come back unchanged.
    if (dynamic_cast<const ValueList*>(value.GetObject()) != nullptr) return CSArrayToASArray(value);
    if (!value.IsNull() && dynamic_cast<const AS3Array*>(value.GetObject()) == nullptr) {
        throw InvalidCastException("expected an array, got " + Describe(value));
    }
    return value;
}

Shared<AS3Array> WideCast::CSArrayToASArray(const Value& list) {
    auto array = MakeShared<AS3Array>();
    array->pushRange(convert::ListOf(list));
    return array;
}

bool WideCast::isType(const Value& value, const Class& type) { return !value.IsNull() && isType(ClassOf(value), type); }

bool WideCast::isType(const Class& from, const Class& to) {
    return from.IsA(to) || &to == slotOf<Object>.described;  // numbers and strings count as objects for scripts
}

double WideCast::DoubleTryParse(const String& text) { return TryParse<double>(text).value_or(std::nan("")); }

float WideCast::string2Float(const String& text) { return TryParse<float>(text).value_or(0); }

std::int32_t WideCast::string2Int(const String& text) {
    // The cast keeps the 32 bits, so "0xFFFFFFFF" gives -1. Malformed text throws if it contains
    // "0x", but gives 0 otherwise.
    if (text.View().find("0x") != std::string_view::npos) return static_cast<std::int32_t>(ParseHexadecimal(text));
    return TryParse<std::int32_t>(text).value_or(0);
}

std::uint32_t WideCast::string2Uint(const String& text) {
    if (text.View().find("0x") != std::string_view::npos) return ParseHexadecimal(text);
    return TryParse<std::uint32_t>(text).value_or(0);
}

std::int32_t WideCast::snMul(std::int32_t one, std::int32_t two) {
    // The product needs 64 bits: 50000 * 50000, meaning 5.0 * 5.0, is 2500000000, which exceeds an
    // int before the division brings it to 250000, or 25.0.
    return ToNumber<std::int32_t>(std::int64_t{one} * two / 10000);
}

}  // namespace rail::as3r
