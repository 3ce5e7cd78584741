/*
 * Implements the conversions, angle functions and lookup tables of the fixed-point arithmetic. The
 * sine and tangent tables are computed at compile time; GetSinSN folds an angle into the first
 * quadrant to read one, and GetRotationSNByXZ searches the other backwards to get from a slope to
 * an angle.
 */
#include "battle/flow/safe_math.h"

#include <cmath>
#include <limits>

#include "base/error/exception.h"
#include "engine/math/random.h"
#include "engine/math/vector.h"

namespace rail {

namespace {

// A power series, so that the tables are built at compile time and don't depend on the C library. It has full double
// precision from 0 to 90 degrees.
constexpr double Series(double radians, int firstPower) {
    // Each term follows from the previous one by a factor of -x² / (n(n - 1)), which avoids
    // separate powers and factorials.
    double term = firstPower == 0 ? 1 : radians;
    double sum = term;
    for (int power = firstPower + 2; power < 30; power += 2) {
        term *= -radians * radians / (power * (power - 1));
        sum += term;
    }
    return sum;
}
constexpr double Sine(double radians) { return Series(radians, 1); }
constexpr double Cosine(double radians) { return Series(radians, 0); }

constexpr std::array<std::int32_t, 901> MakeSines() {
    std::array<std::int32_t, 901> sines{};
    for (int i = 0; i <= 900; ++i) {
        // The epsilon makes sin(30°) come out as exactly one half.
        sines[i] = static_cast<std::int32_t>(Sine(i * (3.14159265358979323846 / 1800)) * 10000 + 1e-7);
    }
    return sines;
}

constexpr std::array<std::int32_t, 900> MakeTangents() {
    std::array<std::int32_t, 900> tangents{};
    // The angle is accumulated in single precision because replays depend on these exact values: tan(45°) is 0.9999.
    float angle = 0;
    for (std::int32_t& tangent : tangents) {
        const double radians = angle * 0.017453292f;
        tangent = static_cast<std::int32_t>(Sine(radians) / Cosine(radians) * 10000);
        angle += 0.1f;
    }
    return tangents;
}

}  // namespace

// The threshold per attempt, out of 10000. Entry 0 never hits, and entry 100 always does because
// draws end at 9999.
constexpr std::array<std::int32_t, 101> SafeMath::prd = {
    0,    2,    6,    14,   24,   38,   54,   73,   95,   121,  148,  177,  212,  245,  282,  322,   367,
    408,  457,  507,  558,  614,  668,  723,  787,  849,  913,  978,  1050, 1110, 1195, 1264, 1340,  1412,
    1500, 1589, 1664, 1751, 1837, 1921, 2015, 2107, 2207, 2307, 2389, 2496, 2607, 2704, 2805, 2918,  3014,
    3118, 3237, 3356, 3474, 3594, 3736, 3863, 3987, 4112, 4217, 4344, 4466, 4587, 4694, 4827, 4931,  5067,
    5306, 5504, 5715, 5946, 6075, 6322, 6504, 6669, 6837, 7009, 7198, 7325, 7503, 7660, 7824, 7967,  8104,
    8225, 8388, 8500, 8628, 8754, 8876, 9002, 9134, 9245, 9350, 9460, 9591, 9688, 9781, 9898, 10000,
};
constexpr std::array<std::int32_t, 901> SafeMath::sinArray = MakeSines();
// One entry shorter than the sines, since the tangent of 90 degrees isn't finite.
constexpr std::array<std::int32_t, 900> SafeMath::tanArray = MakeTangents();

std::int64_t SafeMath::DoubleToSafeNumber(double value) {
    constexpr auto highest = std::numeric_limits<std::int64_t>::max();
    // The fix is added before scaling, so it amounts to 0.01 of a unit. Working on the absolute
    // value makes -0.29 give -2900, the mirror image of 0.29.
    const double scaled = (std::abs(value) + safeNumberFix) * safeNumberTime;
    // Casting a double that doesn't fit would be undefined, so large values stop at the highest
    // integer. NaN fails the comparison and ends there too.
    const std::int64_t size = scaled < static_cast<double>(highest) ? static_cast<std::int64_t>(scaled) : highest;
    return value < 0 ? -size : size;
}

double SafeMath::DecimalPlaceHandler(double value) {
    // Here the fix is added after scaling, so it is far smaller than in DoubleToSafeNumber.
    const double size = std::floor(std::abs(value) * safeNumberTime + safeNumberFix) / safeNumberTime;
    return value < 0 ? -size : size;
}

std::int64_t SafeMath::GetSinSN(float angle) {
    if (!std::isfinite(angle)) throw ArgumentException("the sine or cosine of an angle that isn't finite");
    const double tenths = (safeNumberFix + std::abs(static_cast<double>(angle))) * 10;
    std::int64_t sign = angle < 0 ? -1 : 1;
    auto entry = static_cast<std::int64_t>(std::fmod(tenths, 3600));
    // The second half turn repeats the first with the opposite sign, and the second quadrant
    // mirrors the first. For 210 degrees, 2100 becomes 300 with a negative sign, giving -5000.
    if (entry > 1800) {
        entry -= 1800;
        sign = -sign;
    }
    if (entry > 900) entry = 1800 - entry;
    return sign * sinArray[static_cast<std::size_t>(entry)];
}

std::int64_t SafeMath::GetRotationSNByXZ(std::int64_t xSN, std::int64_t zSN) {
    constexpr std::int64_t degree = safeNumberTime;
    // A vertical direction has no slope, and Division would return 0 for it.
    if (xSN == 0) return zSN > 0 ? 90 * degree : zSN < 0 ? -90 * degree : 0;

    const std::int64_t slope = std::abs(Division(zSN, xSN));
    std::int64_t angle = 0;
    std::int64_t end = 90;
    // Finds the smallest whole degree whose tangent reaches the slope. Equal x and z give a slope
    // of 10000, above the 9999 stored for 45 degrees, so the result is 46. The middle never
    // exceeds 89, which keeps the index inside the table.
    while (angle < end) {
        const std::int64_t middle = (angle + end) / 2;
        if (tanArray[static_cast<std::size_t>(middle * 10)] < slope) {
            angle = middle + 1;
        } else {
            end = middle;
        }
    }
    if (xSN < 0) angle = 180 - angle;
    // A zero z counts as the negative side, so a direction straight along negative x gives -180
    // degrees.
    return (zSN > 0 ? angle : -angle) * degree;
}

std::int64_t SafeMath::GetRotationSN(std::int64_t fromX_SN, std::int64_t fromZ_SN, std::int64_t toX_SN,
                                     std::int64_t toZ_SN) {
    const auto vector = [](std::int64_t x_SN, std::int64_t z_SN) {
        return engine::Vector2{SafeNumberToFloat(static_cast<double>(x_SN)),
                               SafeNumberToFloat(static_cast<double>(z_SN))};
    };
    return FloatToSafeNumber(engine::Angle(vector(fromX_SN, fromZ_SN), vector(toX_SN, toZ_SN)));
}

// Draws from the engine's generator, which leaves the battle streams untouched.
double SafeMath::RandomUnsafe() { return static_cast<float>(engine::Random::Range(0, 100)) / 100.0f; }

}  // namespace rail
