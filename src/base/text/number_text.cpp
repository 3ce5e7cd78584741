/*
 * Turns numbers into text: integers go straight to digits, while real numbers go through a
 * Decimal, and its source, General or Shortest, is what separates display text from exact text.
 */
#include "base/text/number_text.h"

#include <charconv>
#include <cmath>

#include "base/text/decimal.h"

namespace rail {

namespace {

template <class T>
void AppendInteger(std::string& out, T number) {
    // Room for 20 characters, the most a 64-bit integer needs: -9223372036854775808 or
    // 18446744073709551615.
    char digits[24];
    out.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

template <class T>
constexpr int shownDigits = std::same_as<T, double> ? 15 : 7;

template <class T>
void AppendReal(std::string& out, T number, Decimal (*digitsOf)(T)) {
    if (!std::isfinite(number)) {
        out += std::isnan(number) ? "NaN" : number > 0 ? "Infinity" : "-Infinity";
        return;
    }
    const Decimal decimal = digitsOf(number);
    // The choice depends on the point, not on how many digits there are, so ExactText switches to
    // an exponent at the same limits as AppendText: above 15 for a double, above 7 for a float. A
    // count of 0 takes the fixed form whatever the point.
    if (decimal.count > 0 && (decimal.point > shownDigits<T> || decimal.point < -3)) {
        decimal.AppendScientific(out, 0, 2);
    } else {
        decimal.AppendFixed(out);
    }
}

}  // namespace

void AppendText(std::string& out, std::int64_t number) { AppendInteger(out, number); }
void AppendText(std::string& out, std::uint64_t number) { AppendInteger(out, number); }
void AppendText(std::string& out, double number) { AppendReal(out, number, Decimal::General); }
void AppendText(std::string& out, float number) { AppendReal(out, number, Decimal::General); }

std::string ExactText(double number) {
    std::string text;
    AppendReal(text, number, Decimal::Shortest);
    return text;
}

std::string ExactText(float number) {
    std::string text;
    AppendReal(text, number, Decimal::Shortest);
    return text;
}

}  // namespace rail
