#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/registry/class_slot.h"
#include "base/text/string.h"

namespace rail {

// To make a class formattable, declare in its namespace
//     void AppendText(std::string& out, const T& value, std::string_view pattern);
// which throws FormatException for an unknown pattern. Enums are formattable as they are.
template <class T>
concept HasText = !std::is_arithmetic_v<T> && !std::is_enum_v<T> &&
                  requires(std::string& out, const T& value) { AppendText(out, value, std::string_view()); };

// A type-erased argument of `Format`. Must not outlive the call.
class FormatArgument {
public:
    template <std::integral T>
        requires(!std::same_as<T, char>)
    FormatArgument(T number) : _kind(KindOf<T>()), _bytes(sizeof(T)), _integer(static_cast<std::int64_t>(number)) {}
    FormatArgument(double number) : _kind(Kind::Double), _real(number) {}
    FormatArgument(float number) : _kind(Kind::Float), _real(number) {}
    FormatArgument(std::string_view text) : _kind(Kind::Text), _text(text) {}
    FormatArgument(const std::string& text) : FormatArgument(std::string_view(text)) {}
    FormatArgument(const String& text) : FormatArgument(text.View()) {}
    FormatArgument(const char* text) : FormatArgument(text == nullptr ? std::string_view() : std::string_view(text)) {}
    template <class T>
        requires std::is_enum_v<T>
    FormatArgument(T member)
        : _kind(Kind::Member), _member{.of = &slotOf<T>, .value = static_cast<std::int64_t>(member)} {}
    template <HasText T>
    FormatArgument(const T& value) : _kind(Kind::Other), _other{.value = &value, .append = AppendOther<T>} {}

    void AppendTo(std::string& out, std::string_view pattern) const;

private:
    enum class Kind : std::uint8_t { Bool, Signed, Unsigned, Float, Double, Text, Member, Other };
    struct Member {
        const ClassSlot* of;
        std::int64_t value;
    };
    struct Other {
        const void* value;
        void (*append)(std::string& out, const void* value, std::string_view pattern);
    };

    template <class T>
    static constexpr Kind KindOf() {
        return std::same_as<T, bool> ? Kind::Bool : std::is_signed_v<T> ? Kind::Signed : Kind::Unsigned;
    }

    template <class T>
    static void AppendOther(std::string& out, const void* value, std::string_view pattern) {
        AppendText(out, *static_cast<const T*>(value), pattern);
    }

    Kind _kind;
    std::uint8_t _bytes = 0;  // an integer's width, for hex output
    union {
        std::int64_t _integer;
        double _real;
        std::string_view _text;
        Member _member;
        Other _other;
    };
};

std::string FormatList(std::string_view pattern, std::initializer_list<FormatArgument> arguments);

// Replaces numbered placeholders: Format("{0} of {1:N1} MB", 3, size). Double a brace to escape it. Number formats:
//     D3    at least 3 digits       007           X2    hexadecimal        0F
//     F1    1 decimal               1024.5        E3    scientific         1.025E+003
//     N1    with separators         1,024.5       0.0#  1 or 2 decimals    1024.5
// Ties round away from zero. Null is written as an empty string, an enum member by name. Throws FormatException for an
// invalid pattern.
template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
    return FormatList(pattern, {FormatArgument(arguments)...});
}

}  // namespace rail
