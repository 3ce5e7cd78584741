/*
 * Pins down the battle's fixed-point arithmetic, in which 10000 stands for 1. The cases cover
 * rounding, divisors that plain integer division can't take, conversion from floating point, and
 * angles looked up in tables. Results are compared exactly, so a difference of one ten-thousandth
 * fails.
 */
#include "battle/flow/safe_math.h"

#include <gtest/gtest.h>

#include <limits>
#include <numeric>

#include "battle/flow/point_sn.h"

namespace rail {
namespace {

constexpr std::int64_t lowest = std::numeric_limits<std::int64_t>::min();

TEST(SafeMath, TruncatesTowardZero) {
    EXPECT_EQ(SafeMath::Multiplication(15000, -15000), -22500);
    // The product is -0.0009 of a unit. Rounding down would give -1 here.
    EXPECT_EQ(SafeMath::Multiplication(-3, 3), 0);
    EXPECT_EQ(SafeMath::Division(std::int64_t{-10000}, std::int64_t{30000}), -3333);
    // The divisor is a plain count, so 3 means three, while Division takes 30000 for the same.
    EXPECT_EQ(SafeMath::DivisionByCount(std::int64_t{-10000}, 3), -3333);
    // Floor also goes toward zero: -1.5 becomes -1, not -2.
    EXPECT_EQ(SafeMath::Floor(-15000), -10000);
    EXPECT_EQ(SafeMath::Floor(19999), 10000);
    EXPECT_EQ(SafeMath::SafeNumberToInt(-15000), -1);
}

TEST(SafeMath, NoDivisorCrashes) {
    EXPECT_EQ(SafeMath::Division(std::int64_t{70000}, std::int64_t{0}), 0);
    EXPECT_EQ(SafeMath::DivisionByCount(lowest, 0), 0);
    // The true quotient doesn't fit into 64 bits, and plain C++ division would be undefined. The
    // value stays as it is.
    EXPECT_EQ(SafeMath::DivisionByCount(lowest, -1), lowest);
    // A divisor of -1 means -0.0001, so 7 becomes -70000.
    EXPECT_EQ(SafeMath::Division(std::int64_t{70000}, std::int64_t{-1}), -700000000);
}

TEST(SafeMath, ConvertsDecimalsExactly) {
    struct Case {
        double value;
        std::int64_t safe;
    };
    constexpr Case cases[] = {
        {.value = 0.29, .safe = 2900},
        {.value = -0.29, .safe = -2900},
        {.value = 0.00009, .safe = 0},
        {.value = 123.4567, .safe = 1234567},
        {.value = 1e300, .safe = std::numeric_limits<std::int64_t>::max()},
    };
    for (const Case& c : cases) EXPECT_EQ(SafeMath::DoubleToSafeNumber(c.value), c.safe) << c.value;
    // The float nearest to 0.29 lies slightly below it, so cutting its exact value would give
    // 2899.
    EXPECT_EQ(SafeMath::FloatToSafeNumber(0.29f), 2900);
    EXPECT_EQ(SafeMath::FloatToSafeNumber(-1.1f), -11000);
    EXPECT_EQ(SafeMath::DecimalPlaceHandler(-0.12345678), -0.1234);
    // This is the result in float precision: 123456789 becomes 123456792, and a ten-thousandth of
    // that rounds to the value expected here.
    EXPECT_EQ(SafeMath::SafeNumberToDouble(123456789), 12345.6796875);
    EXPECT_EQ((PointSN{15000, -5000, 1}.ExchangeToVector3()), (engine::Vector3{1.5f, -0.5f, 0.0001f}));
}

TEST(SafeMath, TablesNeverChange) {
    // Multiplying before each addition makes the sum depend on the order of the entries too.
    // Unsigned overflow wraps and is well defined.
    const auto mix = [](const auto& table) {
        return std::accumulate(table.begin(), table.end(), 0u,
                               [](unsigned sum, int entry) { return sum * 31 + static_cast<unsigned>(entry); });
    };
    // Checksums of the tables, computed independently with fifty digits.
    EXPECT_EQ(mix(SafeMath::sinArray), 1157142109u);
    EXPECT_EQ(mix(SafeMath::tanArray), 3784854103u);
}

TEST(SafeMath, SineGoesByTenthsOfADegree) {
    struct Case {
        float angle;
        std::int64_t sine;
    };
    // Angles are cut to tenths, not rounded: 359.95 counts as 359.9, and 720.1f, stored slightly
    // below 720.1, counts as a full turn. 3e9 exceeds a signed 32-bit integer and is 120 degrees
    // past whole turns.
    constexpr Case cases[] = {
        {.angle = 30, .sine = 5000},     {.angle = -30, .sine = -5000}, {.angle = 0.05f, .sine = 0},
        {.angle = 120, .sine = 8660},    {.angle = 200, .sine = -3420}, {.angle = 270, .sine = -10000},
        {.angle = 359.95f, .sine = -17}, {.angle = 720.5f, .sine = 87}, {.angle = 720.1f, .sine = 0},
        {.angle = -390, .sine = -5000},  {.angle = 3e9f, .sine = 8660},
    };
    for (const Case& c : cases) EXPECT_EQ(SafeMath::GetSinSN(c.angle), c.sine) << c.angle;
    EXPECT_EQ(SafeMath::GetCos_SN(0), 10000);
    EXPECT_EQ(SafeMath::GetCos_SN(90), 0);
    EXPECT_EQ(SafeMath::GetCos_SN(180), -10000);
}

TEST(SafeMath, DirectionsAreWholeDegrees) {
    struct Case {
        std::int64_t x, z, angle;
    };
    // The smallest tilt away from the x axis already counts as a full degree, so z = 1 gives 1. An
    // exact diagonal gives 46, not 45, and its mirror image 180 - 46 = 134.
    constexpr Case cases[] = {
        {.x = 0, .z = 5, .angle = 900000},
        {.x = 0, .z = 0, .angle = 0},
        {.x = 0, .z = -5, .angle = -900000},
        {.x = 10000, .z = 0, .angle = 0},
        {.x = -10000, .z = 0, .angle = -1800000},
        {.x = 10000, .z = 10000, .angle = 460000},
        {.x = -10000, .z = 10000, .angle = 1340000},
        {.x = 10000, .z = -10000, .angle = -460000},
        {.x = -10000, .z = -10000, .angle = -1340000},
        {.x = 10000, .z = 1, .angle = 10000},
        {.x = 10000, .z = 572450, .angle = 890000},
        {.x = 10000, .z = 572451, .angle = 900000},
        {.x = -1, .z = lowest, .angle = -1800000},
    };
    for (const Case& c : cases) EXPECT_EQ(SafeMath::GetRotationSNByXZ(c.x, c.z), c.angle) << c.x << ' ' << c.z;

    // The arguments are two vectors, not two points: (1, 0) and (0, 2) enclose 90 degrees.
    // Fractions of a degree are kept here, and a zero vector gives 0.
    EXPECT_EQ(SafeMath::GetRotationSN(10000, 0, 0, 20000), 900000);
    EXPECT_EQ(SafeMath::GetRotationSN(10000, 0, -10000, -10), 1799440);
    EXPECT_EQ(SafeMath::GetRotationSN(0, 0, 10000, 0), 0);
}

}  // namespace
}  // namespace rail
