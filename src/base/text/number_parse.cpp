#include <algorithm>
#include <charconv>
#include <limits>

#include "base/error/exception.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/trim.h"

namespace rail {

namespace {

enum class Outcome : std::uint8_t { Read, Malformed, TooLarge };

bool TakeSign(std::string_view& text) {
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+')) text.remove_prefix(1);
    return isNegative;
}

std::size_t CountDigits(std::string_view text) {
    const std::size_t other = text.find_first_not_of("0123456789");
    return other == std::string_view::npos ? text.size() : other;
}

struct Magnitude {
    Outcome outcome = Outcome::Malformed;
    bool isNegative = false;
    std::uint64_t value = 0;
};

Magnitude ReadMagnitude(std::string_view text) {
    text = Trim(text);
    Magnitude magnitude{.isNegative = TakeSign(text)};
    if (text.empty() || CountDigits(text) != text.size()) return magnitude;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), magnitude.value);
    magnitude.outcome = read.ec == std::errc() ? Outcome::Read : Outcome::TooLarge;
    return magnitude;
}

template <std::integral T>
Outcome Read(std::string_view text, T& number) {
    const Magnitude read = ReadMagnitude(text);
    if (read.outcome != Outcome::Read) return read.outcome;
    const auto highest = static_cast<std::uint64_t>(std::numeric_limits<T>::max());
    const std::uint64_t limit = !read.isNegative ? highest : std::is_signed_v<T> ? highest + 1 : 0;
    if (read.value > limit) return Outcome::TooLarge;
    number = static_cast<T>(read.isNegative ? -read.value : read.value);
    return Outcome::Read;
}

Outcome Read(std::string_view text, bool& value) {
    text = Trim(text);
    value = EqualsIgnoringCase(text, "true");
    return value || EqualsIgnoringCase(text, "false") ? Outcome::Read : Outcome::Malformed;
}

// Strips the thousands separators from "1,024.5e3". Returns an empty string if it isn't a number.
std::string PlainNumber(std::string_view text) {
    std::string plain;
    const auto takeDigits = [&] {
        const std::size_t count = CountDigits(text);
        plain += text.substr(0, count);
        text.remove_prefix(count);
        return count;
    };

    std::size_t digits = takeDigits();
    while (digits > 0 && text.starts_with(',')) {
        text.remove_prefix(1);
        takeDigits();
    }
    if (text.starts_with('.')) {
        plain += '.';
        text.remove_prefix(1);
        digits += takeDigits();
    }
    if (digits == 0) return {};
    if (text.starts_with('e') || text.starts_with('E')) {
        plain += 'e';
        text.remove_prefix(1);
        if (TakeSign(text)) plain += '-';
        if (takeDigits() == 0) return {};
    }
    return text.empty() ? plain : std::string();
}

// Distinguishes underflow from overflow.
bool IsBelowOne(std::string_view plain) {
    const std::size_t mantissa = std::min(plain.find('e'), plain.size());
    const std::size_t point = std::min(plain.find('.'), mantissa);
    const std::size_t first = plain.find_first_of("123456789");
    long exponent = 0;
    if (mantissa < plain.size()) {
        const auto read = std::from_chars(plain.data() + mantissa + 1, plain.data() + plain.size(), exponent);
        if (read.ec != std::errc()) return plain[mantissa + 1] == '-';
    }
    return static_cast<long>(point) - static_cast<long>(first) + exponent <= 0;
}

template <std::floating_point T>
Outcome Read(std::string_view text, T& number) {
    using Limits = std::numeric_limits<T>;
    text = Trim(text);
    for (const auto& [word, meaning] : std::initializer_list<std::pair<std::string_view, T>>{
             {"NaN", Limits::quiet_NaN()}, {"Infinity", Limits::infinity()}, {"-Infinity", -Limits::infinity()}}) {
        if (text != word) continue;
        number = meaning;
        return Outcome::Read;
    }

    const bool isNegative = TakeSign(text);
    const std::string plain = PlainNumber(text);
    if (plain.empty()) return Outcome::Malformed;
    T magnitude = 0;
    const auto read = std::from_chars(plain.data(), plain.data() + plain.size(), magnitude);
    if (read.ec == std::errc::result_out_of_range) {
        if (!IsBelowOne(plain)) return Outcome::TooLarge;
        magnitude = 0;
    }
    number = isNegative ? -magnitude : magnitude;
    return Outcome::Read;
}

template <class T>
std::string Kind() {
    if constexpr (std::same_as<T, bool>) return "true or false";
    if constexpr (std::floating_point<T>) return "a number";
    return "a whole number from " + ToText(std::numeric_limits<T>::min()) + " to " +
           ToText(std::numeric_limits<T>::max());
}

}  // namespace

template <class T>
std::optional<T> TryParse(std::string_view text) {
    T value{};
    return Read(text, value) == Outcome::Read ? std::optional<T>(value) : std::nullopt;
}

template <class T>
T Parse(std::string_view text) {
    T value{};
    const Outcome outcome = Read(text, value);
    if (outcome == Outcome::Read) return value;
    const std::string message = "expected " + Kind<T>() + ", got \"" + std::string(text) + "\"";
    if (outcome == Outcome::TooLarge) throw OverflowException(message);
    throw FormatException(message);
}

template std::optional<bool> TryParse(std::string_view);
template std::optional<std::int8_t> TryParse(std::string_view);
template std::optional<std::int16_t> TryParse(std::string_view);
template std::optional<std::int32_t> TryParse(std::string_view);
template std::optional<std::int64_t> TryParse(std::string_view);
template std::optional<std::uint8_t> TryParse(std::string_view);
template std::optional<std::uint16_t> TryParse(std::string_view);
template std::optional<std::uint32_t> TryParse(std::string_view);
template std::optional<std::uint64_t> TryParse(std::string_view);
template std::optional<float> TryParse(std::string_view);
template std::optional<double> TryParse(std::string_view);
template bool Parse(std::string_view);
template std::int8_t Parse(std::string_view);
template std::int16_t Parse(std::string_view);
template std::int32_t Parse(std::string_view);
template std::int64_t Parse(std::string_view);
template std::uint8_t Parse(std::string_view);
template std::uint16_t Parse(std::string_view);
template std::uint32_t Parse(std::string_view);
template std::uint64_t Parse(std::string_view);
template float Parse(std::string_view);
template double Parse(std::string_view);

}  // namespace rail
