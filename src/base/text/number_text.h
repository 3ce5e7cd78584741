#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Numbers and truth values as text and back, the same on every machine whatever its language.
namespace rail {

// What players, logs and scripts see: "True", "-5", at most 15 digits of a double and 7 of a float,
// "1E+21" for what has more digits before the point, "NaN", "-Infinity".
void AppendText(std::string& out, std::int64_t number);
void AppendText(std::string& out, std::uint64_t number);
void AppendText(std::string& out, double number);
void AppendText(std::string& out, float number);

// The shortest text that reads back as the very same number: for what is stored or sent.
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

// For bool, the fixed-width integers, float and double; blanks around the text are allowed.
// Integers are a sign and digits; other numbers may have groups ("1,024.5") and an exponent.
// `Parse` throws FormatException or, for what is too large, OverflowException.
template <class T>
std::optional<T> TryParse(std::string_view text);
template <class T>
T Parse(std::string_view text);

}  // namespace rail
