/*
 * Compares floats, builds rectangles and makes the weighted draw for the header's
 * `GetRandomByWeight`, which turns the returned index back into an item.
 */
#include "core/util/math_util.h"

#include <algorithm>
#include <cmath>

#include "script/containers/random.h"

namespace rail {

using engine::Rect;
using engine::Vector2;

bool MathUtil::IsEqual(float a, float b) { return b - engine::epsilon <= a && a <= b + engine::epsilon; }

bool MathUtil::CanRect(Vector2 p1, Vector2 p2) { return p1.x != p2.x && p1.y != p2.y; }

Rect MathUtil::GetRectByTwoPoint(Vector2 p1, Vector2 p2) {
    return {std::min(p1.x, p2.x), std::min(p1.y, p2.y), std::abs(p1.x - p2.x), std::abs(p1.y - p2.y)};
}

Rect MathUtil::GetRectByCenter(float centerX, float centerY, float width, float height) {
    return {centerX - width * 0.5f, centerY - height * 0.5f, width, height};
}

std::size_t MathUtil::PickByWeight(std::span<const std::int32_t> weights) {
    std::int32_t total = 0;
    for (std::int32_t weight : weights) total += weight;
    const std::int32_t drawn = vj::Random::Range(0, total);

    std::int32_t sum = 0;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        sum += weights[i];
        // Weights 2 and 3 split the draws into 0-1 and 2-4, so a draw of 2 gives index 1. The
        // strict comparison keeps items of weight 0 from being picked.
        if (sum > drawn) return i;
    }
    return weights.size();
}

}  // namespace rail
