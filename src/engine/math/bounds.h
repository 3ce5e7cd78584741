/*
 * Stores a box as its centre and half size, and works out its corners on demand. Growing it goes
 * the other way: Enclose takes the outermost corners of both boxes and rebuilds centre and extents
 * from them with FromCorners.
 */
#pragma once

#include <algorithm>

#include "engine/math/vector.h"

namespace rail::engine {

// An axis-aligned bounding box.
struct Bounds {
    Vector3 center;
    Vector3 extents;  // half its size

    static constexpr Bounds FromCorners(const Vector3& min, const Vector3& max) {
        return {(min + max) * 0.5f, (max - min) * 0.5f};
    }

    constexpr Vector3 Min() const { return center - extents; }
    constexpr Vector3 Max() const { return center + extents; }
    constexpr Vector3 Size() const { return extents * 2.0f; }

    // Inclusive at the minimum, exclusive at the maximum.
    constexpr bool Contains(const Vector3& point) const {
        // With zero extents, the minimum equals the maximum and no point is inside.
        const Vector3 min = Min(), max = Max();
        return point.x >= min.x && point.x < max.x && point.y >= min.y && point.y < max.y && point.z >= min.z &&
               point.z < max.z;
    }

    // A point counts as a box of zero size: enclosing (4, 0, 0) in a zero-size box at the origin
    // gives centre and extents (2, 0, 0).
    constexpr void Enclose(const Vector3& point) { Enclose(Bounds{point, {}}); }
    constexpr void Enclose(const Bounds& other) {
        const Vector3 min = Min(), max = Max(), otherMin = other.Min(), otherMax = other.Max();
        *this = FromCorners({std::min(min.x, otherMin.x), std::min(min.y, otherMin.y), std::min(min.z, otherMin.z)},
                            {std::max(max.x, otherMax.x), std::max(max.y, otherMax.y), std::max(max.z, otherMax.z)});
    }

    friend constexpr bool operator==(const Bounds&, const Bounds&) = default;
};

}  // namespace rail::engine
