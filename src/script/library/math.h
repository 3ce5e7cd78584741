#pragma once

#include <cmath>
#include <span>

namespace rail::as3r {

// The scripts' math functions, on doubles. Anything not here comes from the standard library.
struct Math {
    static constexpr double E = 2.71828182845905;  // the precision that scripts expect
    static constexpr double LN10 = 2.302585092994046;
    static constexpr double LN2 = 0.6931471805599453;
    static constexpr double LOG10E = 0.4342944819032518;
    static constexpr double LOG2E = 1.4426950408889634;
    static constexpr double PI = 3.141592653589793;
    static constexpr double SQRT1_2 = 0.7071067811865476;
    static constexpr double SQRT2 = 1.4142135623730951;

    static double round(double val) { return std::nearbyint(val); }  // ties round to even
    static double max(double val1, double val2) { return val1 < val2 ? val2 : val1; }
    static double min(double val1, double val2);  // NaN if either is
    // These throw OutOfRangeException for an empty list.
    static double max(std::span<const double> rest);
    static double min(std::span<const double> rest);
    static double random();  // in [0, 1)
};

}  // namespace rail::as3r
