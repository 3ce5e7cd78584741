/*
 * Breaks numbers into decimal digits and lays them out as text. A `Decimal` holds digit characters
 * without trailing zeros, a sign, and `point`, the position of the decimal point counted from the
 * first digit: 1.25e-07 becomes digits 125 with `point` -6, meaning 0.125e-6. Zero has no digits.
 * `Round` changes the digits in place, while the append functions only read them.
 */
#include "base/text/decimal.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace rail {

namespace {

// Parses `to_chars` output such as "1.25e-07".
Decimal ReadScientific(const char* text, const char* end, bool isNegative) {
    Decimal decimal{.isNegative = isNegative};
    for (; *text != 'e'; ++text) {
        if (*text != '.') decimal.digits[decimal.count++] = *text;
    }
    while (decimal.count > 0 && decimal.digits[decimal.count - 1] == '0') --decimal.count;
    // `from_chars` accepts a minus sign but no plus sign.
    const char* exponent = text + (text[1] == '+' ? 2 : 1);
    std::from_chars(exponent, end, decimal.point);
    ++decimal.point;
    return decimal;
}

// The number must be finite, as the text of infinity or NaN has no 'e' to stop at.
template <class T>
Decimal ShortestOf(T number) {
    char text[32];
    const char* end = std::to_chars(text, std::end(text), std::abs(number), std::chars_format::scientific).ptr;
    return ReadScientific(text, end, std::signbit(number));
}

template <class T>
Decimal GeneralOf(T number, int maxDigits) {
    Decimal shortest = ShortestOf(number);
    // Negative zero loses its sign here but keeps it in `Shortest`.
    if (shortest.count == 0) shortest.isNegative = false;
    if (shortest.count <= maxDigits) return shortest;

    // Rounding the shortest form would round twice and could go the wrong way.
    char text[40];
    // The precision counts digits after the point, hence one less. Widening a float to double is
    // exact.
    const char* end = std::to_chars(text, std::end(text), std::abs(static_cast<double>(number)),
                                    std::chars_format::scientific, Decimal::maxDigits - 1)
                          .ptr;
    Decimal decimal = ReadScientific(text, end, std::signbit(number));
    decimal.Round(maxDigits);
    return decimal;
}

}  // namespace

Decimal Decimal::General(double number) { return GeneralOf(number, 15); }
Decimal Decimal::General(float number) { return GeneralOf(number, 7); }
Decimal Decimal::Shortest(double number) { return ShortestOf(number); }
Decimal Decimal::Shortest(float number) { return ShortestOf(number); }
Decimal Decimal::ForPattern(double number) { return General(number); }
// Seven digits would turn 16777216 into 16777220, so large floats keep their shortest form.
Decimal Decimal::ForPattern(float number) { return std::abs(number) < 1e7f ? General(number) : Shortest(number); }

Decimal Decimal::Of(std::uint64_t magnitude, bool isNegative) {
    Decimal decimal{.isNegative = isNegative};
    // Without this, the trimming loop below would run past the start for zero.
    if (magnitude == 0) return decimal;
    decimal.count =
        static_cast<int>(std::to_chars(decimal.digits, std::end(decimal.digits), magnitude).ptr - decimal.digits);
    decimal.point = decimal.count;
    while (decimal.digits[decimal.count - 1] == '0') --decimal.count;
    return decimal;
}

void Decimal::Round(int keptDigits) {
    if (keptDigits >= count) return;
    const bool isUp = keptDigits >= 0 && digits[keptDigits] >= '5';
    count = std::max(keptDigits, 0);
    if (!isUp) {
        while (count > 0 && digits[count - 1] == '0') --count;
        if (count == 0) *this = {};
        return;
    }
    while (count > 0 && digits[count - 1] == '9') --count;
    if (count > 0) {
        ++digits[count - 1];
        return;
    }
    // All kept digits were nines: 9.96 rounded to two digits becomes digit 1 with `point` 2, which
    // is 10.
    digits[0] = '1';
    count = 1;
    ++point;
}

void Decimal::AppendFixed(std::string& out, const DecimalLayout& layout) const {
    if (isNegative) out += '-';
    const int whole = std::max(point, layout.minWhole);
    for (int i = whole; i > 0; --i) {
        out += At(point - i);
        // 1234567 gets commas after the digits at `i` 7 and 4; `i > 1` prevents one after the
        // last.
        if (layout.hasGroups && i > 1 && i % 3 == 1) out += ',';
    }
    const int decimals = std::max(count - point, layout.minDecimals);
    if (decimals > 0) out += '.';
    for (int i = 0; i < decimals; ++i) out += At(point + i);
}

void Decimal::AppendScientific(std::string& out, int minDecimals, int minExponentDigits) const {
    if (isNegative) out += '-';
    out += At(0);
    const int decimals = std::max(count - 1, minDecimals);
    if (decimals > 0) out += '.';
    for (int i = 1; i <= decimals; ++i) out += At(i);

    // One digit stands before the point here but none in `point`, hence one less.
    const int exponent = count == 0 ? 0 : point - 1;
    const std::string digitsOfExponent = std::to_string(std::abs(exponent));
    out += 'E';
    out += exponent < 0 ? '-' : '+';
    out.append(std::max<std::size_t>(minExponentDigits, digitsOfExponent.size()) - digitsOfExponent.size(), '0');
    out += digitsOfExponent;
}

}  // namespace rail
