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

    constexpr engine::Vector3 ExchangeToVector3() const {
        const auto real = [](std::int64_t value_SN) {
            return SafeMath::SafeNumberToFloat(static_cast<double>(value_SN));
        };
        return {real(x_SN), real(y_SN), real(z_SN)};
    }

    friend constexpr bool operator==(const PointSN&, const PointSN&) = default;
};

}  // namespace rail
