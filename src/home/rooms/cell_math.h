#pragma once

#include <cmath>
#include <cstdint>

#include "engine/math/scalar.h"

namespace rail::home {

// No grid comes near this many cells, and sums of a few such numbers can't overflow.
inline constexpr std::int32_t farthestCell = 1 << 20;

constexpr std::int32_t LimitCells(std::int32_t cells) { return engine::Clamp(cells, -farthestCell, farthestCell); }

// Truncates towards zero. Safe for whatever a division by a bad cell size gives.
inline std::int32_t WholeCells(float cells) {
    constexpr auto limit = static_cast<float>(farthestCell);
    return std::isnan(cells) ? 0 : static_cast<std::int32_t>(engine::Clamp(cells, -limit, limit));
}

}  // namespace rail::home
