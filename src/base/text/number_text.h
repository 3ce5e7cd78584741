#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Locale-independent conversion of numbers and bools to and from strings.
namespace rail {

// The display format: "True", "-5", "NaN", "-Infinity". At most 15 significant digits for a double and 7 for a float;
// larger numbers use an exponent, as in "1E+21".
void AppendText(std::string& out, std::int64_t number);
void AppendText(std::string& out, std::uint64_t number);
void AppendText(std::string& out, double number);
void AppendText(std::string& out, float number);

// The shortest string that round-trips. Use it for anything stored or sent.
std::string ExactText(double number);
std::string ExactText(float number);

template <class T>
    requires(std::is_arithmetic_v<T> && !std::same_as<T, char>)
std::string ToText(T number) {
    if constexpr (std::same_as<T, bool>) return number ? "True" : "False";
    std::string text;
    if constexpr (std::floating_point<T>) {
        AppendText(text, number);
    } else if constexpr (std::is_signed_v<T>) {
        AppendText(text, static_cast<std::int64_t>(number));
    } else {
        AppendText(text, static_cast<std::uint64_t>(number));
    }
    return text;
}

// For bool, the fixed-width integers, float and double. Surrounding whitespace is allowed. Floating-point numbers may
// have thousands separators ("1,024.5") and an exponent. `Parse` throws FormatException or OverflowException.
template <class T>
std::optional<T> TryParse(std::string_view text);
template <class T>
T Parse(std::string_view text);

}  // namespace rail
