/*
 * Holds a fixed-point position and converts it from and to engine vectors at the border between
 * battle logic and display.
 */
#pragma once

#include <cstdint>

#include "battle/flow/safe_math.h"
#include "engine/math/vector.h"

namespace rail {

// A position in the battle, in safe numbers. y is the height.
struct PointSN {
    std::int64_t x_SN = 0;
    std::int64_t y_SN = 0;
    std::int64_t z_SN = 0;

    // Each coordinate is cut to four decimals, so a round trip through this type can lose the
    // digits beyond them.
    static PointSN FromVector3(engine::Vector3 point) {
        return {SafeMath::FloatToSafeNumber(point.x), SafeMath::FloatToSafeNumber(point.y),
                SafeMath::FloatToSafeNumber(point.z)};
    }

    constexpr engine::Vector3 ExchangeToVector3() const {
        const auto real = [](std::int64_t value_SN) {
            return SafeMath::SafeNumberToFloat(static_cast<double>(value_SN));
        };
        return {real(x_SN), real(y_SN), real(z_SN)};
    }

    // Both operands share one scale, so no rescaling is needed: 25000 - 10000 is 15000, or 1.5.
    friend constexpr PointSN operator-(const PointSN& a, const PointSN& b) {
        return {a.x_SN - b.x_SN, a.y_SN - b.y_SN, a.z_SN - b.z_SN};
    }
    friend constexpr bool operator==(const PointSN&, const PointSN&) = default;
};

}  // namespace rail
