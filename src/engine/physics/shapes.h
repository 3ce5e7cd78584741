#pragma once

#include <array>
#include <optional>
#include <variant>

#include "engine/math/bounds.h"
#include "engine/math/ray.h"

// The geometry of colliders, in world space.

namespace rail::engine {

// An oriented box. It may be flat.
struct BoxShape {
    Vector3 center;
    std::array<Vector3, 3> axes{Vector3::right, Vector3::up, Vector3::forward};
    std::array<float, 3> extents{};  // half its size along each axis
};

// All points within `radius` of a segment.
struct CapsuleShape {
    Vector3 from, to;
    float radius = 0;
};

using Shape = std::variant<BoxShape, CapsuleShape>;

struct ContactPoint {
    Vector3 point;
    Vector3 normal;        // points from the other shape to this one
    float separation = 0;  // negative by the depth of the overlap
};

Bounds BoundsOf(const Shape& shape);
// Returns the distance at which the ray enters the shape. A ray that starts inside misses it.
std::optional<float> Intersect(const Ray& ray, const Shape& shape);
// Returns nullopt if the shapes are more than `margin` apart.
std::optional<ContactPoint> FindContact(const Shape& shape, const Shape& other, float margin = 0);

}  // namespace rail::engine
