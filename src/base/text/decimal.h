#pragma once

#include <cstdint>
#include <string>

namespace rail {

struct DecimalLayout {
    int minWhole = 1;  // digits before the point
    int minDecimals = 0;
    bool hasGroups = false;  // thousands separators: 1,024
};

// The decimal digits of a number, for rounding and formatting.
struct Decimal {
    // Enough to detect an exact tie after the last digit of the general form.
    static constexpr int maxDigits = 25;

    // At most 15 significant digits for a double and 7 for a float, which hides binary noise (0.1 + 0.2 is 0.3).
    static Decimal General(double number);
    static Decimal General(float number);
    // The fewest digits that round-trip.
    static Decimal Shortest(double number);
    static Decimal Shortest(float number);
    // The input for format patterns: `General` if it covers all integer digits, else `Shortest`.
    static Decimal ForPattern(double number);
    static Decimal ForPattern(float number);
    static Decimal Of(std::uint64_t magnitude, bool isNegative);

    char At(int position) const { return position < 0 || position >= count ? '0' : digits[position]; }
    void Round(int keptDigits);  // ties round away from zero; never yields -0

    void AppendFixed(std::string& out, const DecimalLayout& layout = {}) const;
    void AppendScientific(std::string& out, int minDecimals, int minExponentDigits) const;

    bool isNegative = false;
    int point = 0;  // position of the decimal point; may lie outside the digits
    int count = 0;  // without trailing zeros, so 0 for zero
    char digits[maxDigits];
};

}  // namespace rail
