#pragma once

#include <cstdint>

namespace rail::battle {

// An axis-aligned rectangle in the x-y plane, by its centre and half sizes.
struct HitRect {
    std::int64_t x_SN = 0;
    std::int64_t y_SN = 0;
    std::int64_t halfWidth_SN = 0;
    std::int64_t halfHeight_SN = 0;

    constexpr std::int64_t width_SN() const { return 2 * halfWidth_SN; }
    constexpr std::int64_t height_SN() const { return 2 * halfHeight_SN; }
    constexpr std::int64_t left_SN() const { return x_SN - halfWidth_SN; }
    constexpr std::int64_t right_SN() const { return x_SN + halfWidth_SN; }

    // False for rectangles that only touch.
    constexpr bool Overlaps(const HitRect& other) const {
        const auto distance = [](std::int64_t a, std::int64_t b) { return a < b ? b - a : a - b; };
        return distance(x_SN, other.x_SN) < halfWidth_SN + other.halfWidth_SN &&
               distance(y_SN, other.y_SN) < halfHeight_SN + other.halfHeight_SN;
    }
};

}  // namespace rail::battle
