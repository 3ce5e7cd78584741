#pragma once

#include <cstdint>
#include <string>

namespace rail {

struct DecimalLayout {
    int minWhole = 1;  // digits before the point
    int minDecimals = 0;
    bool hasGroups = false;  // 1,024
};

// A number's decimal digits, as patterns round them and lay them out.
struct Decimal {
    // Enough to show every exact half that can lie behind the last digit of the general form.
    static constexpr int maxDigits = 25;

    // At most 15 digits of a double and 7 of a float: what players and scripts see, without the
    // noise of binary fractions (0.1 + 0.2 is 0.3).
    static Decimal General(double number);
    static Decimal General(float number);
    // The fewest digits that no other number of the type has.
    static Decimal Shortest(double number);
    static Decimal Shortest(float number);
    // What patterns round: general where that holds all digits before the point, else shortest.
    static Decimal ForPattern(double number);
    static Decimal ForPattern(float number);
    static Decimal Of(std::uint64_t magnitude, bool isNegative);

    char At(int position) const { return position < 0 || position >= count ? '0' : digits[position]; }
    void Round(int keptDigits);  // exact halves away from zero; a zero that comes out has no sign

    void AppendFixed(std::string& out, const DecimalLayout& layout = {}) const;
    void AppendScientific(std::string& out, int minDecimals, int minExponentDigits) const;

    bool isNegative = false;
    int point = 0;  // where the decimal point stands among the digits; may lie outside them
    int count = 0;  // no zeros at the end, so none at all for 0
    char digits[maxDigits];
};

}  // namespace rail
