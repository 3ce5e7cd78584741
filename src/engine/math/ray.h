#pragma once

#include <optional>

#include "engine/math/vector.h"

namespace rail::engine {

struct Ray {
    Vector3 origin;
    Vector3 direction;  // normalized

    constexpr Vector3 PointAt(float distance) const { return origin + direction * distance; }
};

struct Plane {
    Vector3 normal;
    float distance = 0;  // from the plane to the origin, along the normal

    static Plane Through(const Vector3& point, const Vector3& normal) {
        const Vector3 direction = Normalize(normal);
        return {direction, -Dot(direction, point)};
    }

    // Negative behind the plane.
    constexpr float DistanceTo(const Vector3& point) const { return Dot(normal, point) + distance; }

    // Returns the distance along the ray, or nullopt if the ray is parallel or points away.
    std::optional<float> Hit(const Ray& ray) const {
        const float approach = Dot(ray.direction, normal);
        if (std::abs(approach) < 1e-6f) return std::nullopt;
        const float length = -DistanceTo(ray.origin) / approach;
        return length > 0 ? std::optional(length) : std::nullopt;
    }
};

}  // namespace rail::engine
