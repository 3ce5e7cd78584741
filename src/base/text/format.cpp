#include "base/text/format.h"

#include <charconv>
#include <cmath>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/decimal.h"
#include "base/text/number_text.h"

namespace rail {

namespace {

constexpr int maxPrecision = 99;

[[noreturn]] void ThrowUnknown(std::string_view pattern, std::string_view what) {
    throw FormatException("\"" + std::string(pattern) + "\" is not a valid format for " + std::string(what));
}

// A parsed format such as "F2" or "0.0#".
struct NumberPattern {
    char letter = 'F';
    int digits = -1;  // the number after the letter
    int minDecimals = 0;
    int maxDecimals = 0;
    DecimalLayout layout;
};

NumberPattern ReadDigits(std::string_view pattern) {
    NumberPattern read{.layout = {.minWhole = 0}};
    bool isPastPoint = false;
    for (const char c : pattern) {
        if (c == '.' && !isPastPoint) {
            isPastPoint = true;
        } else if (c == ',' && !isPastPoint) {
            read.layout.hasGroups = true;
        } else if (c != '0' && c != '#') {
            ThrowUnknown(pattern, "numbers");
        } else if (isPastPoint) {
            ++read.maxDecimals;
            if (c == '0') read.minDecimals = read.maxDecimals;
        } else if (c == '0' || read.layout.minWhole > 0) {
            ++read.layout.minWhole;
        }
    }
    return read;
}

NumberPattern ReadNumberPattern(std::string_view pattern) {
    const char first = pattern.front();
    if (first == '0' || first == '#' || first == '.') return ReadDigits(pattern);

    NumberPattern read{.letter = first};
    const char* end = pattern.data() + pattern.size();
    if (pattern.size() > 1) {
        const auto number = std::from_chars(pattern.data() + 1, end, read.digits);
        if (number.ec != std::errc() || number.ptr != end || read.digits < 0 || read.digits > maxPrecision) {
            ThrowUnknown(pattern, "numbers");
        }
    }
    const int decimals = read.digits >= 0 ? read.digits : first == 'E' ? 6 : 2;
    read.minDecimals = read.maxDecimals = decimals;
    read.layout.hasGroups = first == 'N';
    return read;
}

void AppendPadded(std::string& out, std::string_view digits, int minDigits) {
    for (int missing = minDigits - static_cast<int>(digits.size()); missing > 0; --missing) out += '0';
    out += digits;
}

void AppendDecimal(std::string& out, Decimal number, const NumberPattern& pattern) {
    if (pattern.letter == 'E') {
        number.Round(pattern.maxDecimals + 1);
        number.AppendScientific(out, pattern.minDecimals, 3);
        return;
    }
    number.Round(number.point + pattern.maxDecimals);
    DecimalLayout layout = pattern.layout;
    layout.minDecimals = pattern.minDecimals;
    number.AppendFixed(out, layout);
}

bool IsValidForReals(char letter) { return letter == 'F' || letter == 'N' || letter == 'E'; }

template <class T>
void AppendReal(std::string& out, T number, std::string_view pattern) {
    if (pattern.empty() || !std::isfinite(number)) {
        AppendText(out, number);
        return;
    }
    const NumberPattern read = ReadNumberPattern(pattern);
    if (!IsValidForReals(read.letter)) ThrowUnknown(pattern, "floating-point numbers");
    AppendDecimal(out, Decimal::ForPattern(number), read);
}

void AppendInteger(std::string& out, std::uint64_t magnitude, bool isNegative, int bytes, std::string_view pattern) {
    const NumberPattern read = ReadNumberPattern(pattern);
    char digits[24];
    if (read.letter == 'D') {
        if (isNegative) out += '-';
        AppendPadded(out, {digits, std::to_chars(digits, std::end(digits), magnitude).ptr}, read.digits);
        return;
    }
    if (read.letter == 'X' || read.letter == 'x') {
        // Negative numbers are shown in two's complement.
        const std::uint64_t bits = (isNegative ? -magnitude : magnitude) & (~std::uint64_t{0} >> (64 - 8 * bytes));
        char* end = std::to_chars(digits, std::end(digits), bits, 16).ptr;
        if (read.letter == 'X') {
            for (char* c = digits; c != end; ++c) *c = *c >= 'a' ? static_cast<char>(*c - 'a' + 'A') : *c;
        }
        AppendPadded(out, {digits, end}, read.digits);
        return;
    }
    if (!IsValidForReals(read.letter)) ThrowUnknown(pattern, "whole numbers");
    AppendDecimal(out, Decimal::Of(magnitude, isNegative), read);
}

}  // namespace

void FormatArgument::AppendTo(std::string& out, std::string_view pattern) const {
    switch (_kind) {
        case Kind::Bool: out += ToText(_integer != 0); return;
        case Kind::Signed:
            if (pattern.empty()) return AppendText(out, _integer);
            return AppendInteger(out, _integer < 0 ? -static_cast<std::uint64_t>(_integer) : _integer, _integer < 0,
                                 _bytes, pattern);
        case Kind::Unsigned:
            if (pattern.empty()) return AppendText(out, static_cast<std::uint64_t>(_integer));
            return AppendInteger(out, _integer, false, _bytes, pattern);
        case Kind::Float: return AppendReal(out, static_cast<float>(_real), pattern);
        case Kind::Double: return AppendReal(out, _real, pattern);
        case Kind::Text: out += _text; return;
        case Kind::Member: out += convert::EnumerationText(*_member.of, _member.value); return;
        case Kind::Other: return _other.append(out, _other.value, pattern);
    }
}

std::string FormatList(std::string_view pattern, std::initializer_list<FormatArgument> arguments) {
    const auto fail = [&](std::string_view why) {
        throw FormatException("can't fill the pattern \"" + std::string(pattern) + "\": " + std::string(why));
    };

    std::string out;
    out.reserve(pattern.size() + 16 * arguments.size());
    for (std::size_t at = 0;;) {
        const std::size_t brace = pattern.find_first_of("{}", at);
        out += pattern.substr(at, brace - at);
        if (brace == std::string_view::npos) return out;
        at = brace + 1;
        if (at < pattern.size() && pattern[at] == pattern[brace]) {
            out += pattern[at++];
            continue;
        }

        const std::size_t end = pattern.find('}', at);
        if (pattern[brace] == '}' || end == std::string_view::npos) fail("unmatched brace");
        const std::string_view place = pattern.substr(at, end - at);
        std::size_t index = 0;
        const auto number = std::from_chars(place.data(), place.data() + place.size(), index);
        const std::string_view rest = place.substr(number.ptr - place.data());
        if (number.ec != std::errc() || !(rest.empty() || rest.starts_with(':'))) {
            fail("{" + std::string(place) + "} names no argument");
        }
        if (index >= arguments.size()) {
            fail("there is no argument " + std::to_string(index) + ", only " + std::to_string(arguments.size()));
        }
        arguments.begin()[index].AppendTo(out, rest.empty() ? rest : rest.substr(1));
        at = end + 1;
    }
}

}  // namespace rail
