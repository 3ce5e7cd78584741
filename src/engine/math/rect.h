/*
 * An axis-aligned rectangle kept as a corner and a size, so changing x or y moves it whole and the
 * maximum corner is computed on demand.
 */
#pragma once

#include "engine/math/vector.h"

namespace rail::engine {

// (x, y) is the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    // Corners in the wrong order aren't swapped: they give a negative size, for which Contains is
    // false everywhere.
    static constexpr Rect FromCorners(const Vector2& min, const Vector2& max) {
        return {min.x, min.y, max.x - min.x, max.y - min.y};
    }

    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Max() const { return {x + width, y + height}; }
    constexpr Vector2 Size() const { return {width, height}; }
    constexpr Vector2 Center() const { return {x + width * 0.5f, y + height * 0.5f}; }

    // Inclusive at the minimum, exclusive at the maximum.
    constexpr bool Contains(const Vector2& point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }

    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

void AppendText(std::string& out, const Rect& rect, std::string_view pattern);

}  // namespace rail::engine
