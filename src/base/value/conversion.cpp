/*
 * Turns run-time typed values into C++ numbers, bools, display text and error descriptions. The
 * strict functions take only numbers and bools and throw for the rest. The lenient `ConvertTo`
 * deals with null, undefined and text itself and hands other kinds to the strict functions through
 * `ToNumber`. Display text comes from `AppendTextOf`, which is also the fallback when a pattern is
 * given for something that isn't a number.
 */
#include "base/value/conversion.h"

#include <cmath>

#include "base/error/exception.h"
#include "base/error/nesting_guard.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/number_text.h"

namespace rail {

namespace {

// Truncate turns -2.7 into -2. The other mode turns 2.5 into 2 and 3.5 into 4, as long as the
// thread's floating-point rounding mode is left at its default.
double Rounded(double real, Rounding rounding) {
    // The default rounding mode is half to even.
    return rounding == Rounding::Truncate ? std::trunc(real) : std::nearbyint(real);
}

[[noreturn]] void ThrowNotANumber(const Value& value) {
    throw InvalidCastException("expected a number, got " + Describe(value));
}

[[noreturn]] void ThrowTooLarge(const Value& value) {
    throw OverflowException(Describe(value) + " is out of range for the requested type");
}

bool IsReal(const Value& value) { return value.Kind() == ValueKind::Float || value.Kind() == ValueKind::Double; }

}  // namespace

std::int64_t ToInteger(const Value& value, Rounding rounding, std::int64_t lowest, std::int64_t highest) {
    // Right as it stands for integers and bools. For reals these are the bits of a double, which
    // the first branch replaces.
    std::int64_t integer = value.Integer();
    if (IsReal(value)) {
        // Rounding comes before the range checks, so for an Int8 127.4 passes as 127, while 127.5
        // becomes 128 and throws.
        const double real = Rounded(value.Real(), rounding);
        // 2^63 is the first double out of range. The comparison also rejects NaN.
        if (!(real >= -0x1p63 && real < 0x1p63)) ThrowTooLarge(value);
        // The cast is defined only for a real within range, so it has to follow the check.
        integer = static_cast<std::int64_t>(real);
    } else if (!value.IsInteger() && value.Kind() != ValueKind::Bool) {
        ThrowNotANumber(value);
    } else if (value.Kind() == ValueKind::UInt64 && integer < 0) {
        // A UInt64 of 2^63 or more looks negative here. Without this case 2^64 - 1 would pass as
        // -1.
        ThrowTooLarge(value);
    }
    if (integer < lowest || integer > highest) ThrowTooLarge(value);
    return integer;
}

std::uint64_t ToUnsigned(const Value& value, Rounding rounding, std::uint64_t highest) {
    std::uint64_t integer = static_cast<std::uint64_t>(value.Integer());
    if (IsReal(value)) {
        const double real = Rounded(value.Real(), rounding);
        // A small negative number may round to -0.0, which passes as 0: -0.4 is accepted, -1 is
        // not. NaN fails the comparison.
        if (!(real >= 0 && real < 0x1p64)) ThrowTooLarge(value);
        integer = static_cast<std::uint64_t>(real);
    } else if (!value.IsInteger() && value.Kind() != ValueKind::Bool) {
        ThrowNotANumber(value);
    } else if (value.Kind() < ValueKind::UInt8 && value.Integer() < 0) {
        // Relies on the order of `ValueKind`, where the signed integers come before UInt8. A
        // UInt64 with its top bit set must not end up here, since it is a large number and not a
        // negative one.
        ThrowTooLarge(value);
    }
    if (integer > highest) ThrowTooLarge(value);
    return integer;
}

double ToReal(const Value& value) {
    if (IsReal(value)) return value.Real();
    // Read as signed, 2^63 would become -2^63.
    if (value.Kind() == ValueKind::UInt64) return static_cast<double>(static_cast<std::uint64_t>(value.Integer()));
    if (!value.IsInteger() && value.Kind() != ValueKind::Bool) ThrowNotANumber(value);
    return static_cast<double>(value.Integer());
}

bool ToBool(const Value& value) {
    // Compares without rounding, so 0.5 is true. NaN is true as well, because it differs from 0.
    if (IsReal(value)) return value.Real() != 0;
    if (!value.IsInteger() && value.Kind() != ValueKind::Bool) {
        throw InvalidCastException("expected true or false, got " + Describe(value));
    }
    return value.Integer() != 0;
}

// Objects, classes and functions reach `ToNumber` and throw there. A weak reference whose object
// has ended has the kind Null, so it gives zero instead of an exception.
template <class T>
T ConvertTo(const Value& value) {
    switch (value.Kind()) {
        case ValueKind::Null: return T();
        case ValueKind::Undefined: return std::is_floating_point_v<T> ? std::numeric_limits<T>::quiet_NaN() : T();
        case ValueKind::Text: return Parse<T>(value.TextView());
        default: return ToNumber<T>(value);
    }
}

// The template's body is visible only in this file, so a type used elsewhere needs its line here
// or the program won't link.
template bool ConvertTo(const Value&);
template std::int8_t ConvertTo(const Value&);
template std::int16_t ConvertTo(const Value&);
template std::int32_t ConvertTo(const Value&);
template std::int64_t ConvertTo(const Value&);
template std::uint8_t ConvertTo(const Value&);
template std::uint16_t ConvertTo(const Value&);
template std::uint32_t ConvertTo(const Value&);
template std::uint64_t ConvertTo(const Value&);
template float ConvertTo(const Value&);
template double ConvertTo(const Value&);

// A number is boxed anew even if it already has the requested kind, so the result has the same
// content but another identity.
Value ConvertTo(ValueKind kind, const Value& value) {
    switch (kind) {
        case ValueKind::Bool: return ConvertTo<bool>(value);
        case ValueKind::Int8: return ConvertTo<std::int8_t>(value);
        case ValueKind::Int16: return ConvertTo<std::int16_t>(value);
        case ValueKind::Int32: return ConvertTo<std::int32_t>(value);
        case ValueKind::Int64: return ConvertTo<std::int64_t>(value);
        case ValueKind::UInt8: return ConvertTo<std::uint8_t>(value);
        case ValueKind::UInt16: return ConvertTo<std::uint16_t>(value);
        case ValueKind::UInt32: return ConvertTo<std::uint32_t>(value);
        case ValueKind::UInt64: return ConvertTo<std::uint64_t>(value);
        case ValueKind::Float: return ConvertTo<float>(value);
        case ValueKind::Double: return ConvertTo<double>(value);
        // Undefined becomes null here, not the text "undefined" that `TextOf` would give. Null
        // stays null.
        case ValueKind::Text: return value.IsUndefined() ? Value() : Value(TextOf(value));
        default: throw InvalidCastException(Describe(value) + " can't be converted to " + std::string(KindName(kind)));
    }
}

void AppendTextOf(std::string& out, const Value& value) {
    switch (value.Kind()) {
        case ValueKind::Null: return;
        case ValueKind::Undefined: out += "undefined"; return;
        case ValueKind::Bool: out += value.Bool() ? "True" : "False"; return;
        case ValueKind::UInt64: return AppendText(out, static_cast<std::uint64_t>(value.Integer()));
        // Narrowed again to select the float overload: 0.1f widened to a double is
        // 0.10000000149011612.
        case ValueKind::Float: return AppendText(out, static_cast<float>(value.Real()));
        case ValueKind::Double: return AppendText(out, value.Real());
        case ValueKind::Text: out += value.TextView(); return;
        case ValueKind::Class: out += value.GetClass()->Name(); return;
        case ValueKind::Object:
        case ValueKind::Struct:
        case ValueKind::Callable: {
            const NestingGuard guard;  // the text may include those of the object's elements
            out += value.GetObject()->ToText();
            return;
        }
        // The remaining integer kinds were widened to 64 bits when boxed, so the signed payload is
        // their true value, even for a UInt32 of 4,000,000,000.
        default: return AppendText(out, value.Integer());
    }
}

void AppendText(std::string& out, const Value& value, std::string_view pattern) {
    // Small integers are widened to 32 bits of the same signedness, which leaves four integer
    // types to format. Bools, text and objects ignore the pattern.
    const auto append = [&](auto number) { FormatArgument(number).AppendTo(out, pattern); };
    switch (value.Kind()) {
        case ValueKind::Int8:
        case ValueKind::Int16:
        case ValueKind::Int32: return append(static_cast<std::int32_t>(value.Integer()));
        case ValueKind::Int64: return append(value.Integer());
        case ValueKind::UInt8:
        case ValueKind::UInt16:
        case ValueKind::UInt32: return append(static_cast<std::uint32_t>(value.Integer()));
        case ValueKind::UInt64: return append(static_cast<std::uint64_t>(value.Integer()));
        case ValueKind::Float: return append(static_cast<float>(value.Real()));
        case ValueKind::Double: return append(value.Real());
        default: return AppendTextOf(out, value);
    }
}

String TextOf(const Value& value) {
    if (value.Kind() == ValueKind::Text) return value.Text();
    // Null must be caught here: `AppendTextOf` writes nothing for it, and an empty buffer no
    // longer tells it from empty text.
    if (value.IsNull()) return {};
    std::string text;
    AppendTextOf(text, value);
    return text;
}

// Names objects by their class and doesn't call `ToText`, so an error message never expands the
// elements of a collection.
std::string Describe(const Value& value) {
    switch (value.Kind()) {
        case ValueKind::Null:
        case ValueKind::Undefined: return std::string(KindName(value.Kind()));
        case ValueKind::Bool: return value.Bool() ? "true" : "false";
        case ValueKind::UInt64: return "the number " + std::to_string(static_cast<std::uint64_t>(value.Integer()));
        case ValueKind::Float:
        case ValueKind::Double: return "the number " + std::to_string(value.Real());
        // Limited to 60 bytes to keep messages short.
        case ValueKind::Text: return "the text \"" + std::string(value.TextView().substr(0, 60)) + "\"";
        case ValueKind::Object:
        case ValueKind::Struct: {
            const Class& described = value.GetObject()->GetClass();
            // A class without a base that isn't a struct counts as unnamed. A collection of such a
            // class is called "a list"; everything else goes by its class name.
            const bool hasOwnName = described.Base() != nullptr || described.IsStruct();
            return !hasOwnName && value.GetCollection() != nullptr ? "a list" : "a " + std::string(described.Name());
        }
        case ValueKind::Class: return "the class " + std::string(value.GetClass()->Name());
        case ValueKind::Callable: return "a function";
        default: return "the number " + std::to_string(value.Integer());
    }
}

}  // namespace rail
