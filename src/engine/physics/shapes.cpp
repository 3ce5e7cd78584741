#include "engine/physics/shapes.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace rail::engine {

namespace {

constexpr float farthest = std::numeric_limits<float>::infinity();

// Half the length of the box's projection onto a unit vector.
float ReachAlong(const BoxShape& box, const Vector3& direction) {
    float reach = 0;
    for (std::size_t i = 0; i < 3; ++i) reach += box.extents[i] * std::abs(Dot(box.axes[i], direction));
    return reach;
}

Vector3 NearestOnSegment(const CapsuleShape& capsule, const Vector3& point) {
    const Vector3 along = capsule.to - capsule.from;
    const float length = SquaredLength(along);
    return length == 0 ? capsule.from : Lerp(capsule.from, capsule.to, Dot(point - capsule.from, along) / length);
}

// The surface point nearest to `point`, and the signed distance to it.
ContactPoint NearestSurface(const BoxShape& box, const Vector3& point) {
    Vector3 outside;
    ContactPoint nearestFace{.separation = -farthest};
    for (std::size_t i = 0; i < 3; ++i) {
        const float offset = Dot(point - box.center, box.axes[i]);
        const Vector3 normal = offset < 0 ? -box.axes[i] : box.axes[i];
        const float beyond = std::abs(offset) - box.extents[i];
        if (beyond > 0) outside += normal * beyond;
        if (beyond > nearestFace.separation) nearestFace = {point - normal * beyond, normal, beyond};
    }
    const float distance = Length(outside);
    return distance > 0 ? ContactPoint{point - outside, outside / distance, distance} : nearestFace;
}

ContactPoint NearestSurface(const CapsuleShape& capsule, const Vector3& point) {
    const Vector3 axis = NearestOnSegment(capsule, point);
    const float distance = Distance(point, axis);
    const Vector3 normal = distance > 0 ? (point - axis) / distance : Vector3::up;
    return {axis + normal * capsule.radius, normal, distance - capsule.radius};
}

// The signed distance to a convex shape is convex along a segment, so a ternary search finds its minimum.
template <class Other>
ContactPoint ContactBetween(const CapsuleShape& capsule, const Other& other) {
    const auto at = [&](float part) { return NearestSurface(other, LerpUnclamped(capsule.from, capsule.to, part)); };
    float low = 0, high = 1;
    for (int i = 0; i < 24; ++i) {
        const float third = (high - low) / 3;
        if (at(low + third).separation < at(high - third).separation) {
            high -= third;
        } else {
            low += third;
        }
    }
    ContactPoint contact = at((low + high) / 2);
    contact.separation -= capsule.radius;
    return contact;
}

ContactPoint ContactBetween(const BoxShape& box, const CapsuleShape& capsule) {
    ContactPoint contact = ContactBetween(capsule, box);
    contact.normal = -contact.normal;
    return contact;
}

// The separating axis test: the axis with the widest gap, or the least overlap, is the normal.
ContactPoint ContactBetween(const BoxShape& box, const BoxShape& other) {
    ContactPoint contact{.point = NearestSurface(other, box.center).point, .separation = -farthest};
    const auto test = [&](const Vector3& direction) {
        const Vector3 axis = Normalize(direction);
        if (axis == Vector3::zero) return;  // parallel edges
        const float offset = Dot(box.center - other.center, axis);
        const float gap = std::abs(offset) - ReachAlong(box, axis) - ReachAlong(other, axis);
        if (gap > contact.separation) contact = {contact.point, offset < 0 ? -axis : axis, gap};
    };
    for (std::size_t i = 0; i < 3; ++i) {
        test(box.axes[i]);
        test(other.axes[i]);
        for (const Vector3& edge : other.axes) test(Cross(box.axes[i], edge));
    }
    return contact;
}

float EntryInto(const Ray& ray, const BoxShape& box) {
    float entry = -farthest, exit = farthest;
    for (std::size_t i = 0; i < 3; ++i) {
        const float offset = Dot(box.center - ray.origin, box.axes[i]), approach = Dot(ray.direction, box.axes[i]);
        if (std::abs(approach) < 1e-8f) {
            if (std::abs(offset) > box.extents[i]) return farthest;
            continue;
        }
        const float a = (offset - box.extents[i]) / approach, b = (offset + box.extents[i]) / approach;
        entry = std::max(entry, std::min(a, b));
        exit = std::min(exit, std::max(a, b));
    }
    return entry >= 0 && entry <= exit ? entry : farthest;
}

// The smallest t >= 0 at which `offset + direction * t` has the length `radius`.
float EntryIntoBall(const Vector3& offset, const Vector3& direction, float radius) {
    const float speed = SquaredLength(direction);
    if (speed < 1e-12f) return farthest;
    const float closest = -Dot(offset, direction) / speed;
    const float inside = radius * radius - SquaredLength(offset + direction * closest);
    if (inside < 0) return farthest;
    const float entry = closest - std::sqrt(inside / speed);
    return entry >= 0 ? entry : farthest;
}

float EntryInto(const Ray& ray, const CapsuleShape& capsule) {
    if (NearestSurface(capsule, ray.origin).separation < 0) return farthest;
    const Vector3 offset = ray.origin - capsule.from, axis = Normalize(capsule.to - capsule.from);
    const float ends = std::min(EntryIntoBall(offset, ray.direction, capsule.radius),
                                EntryIntoBall(ray.origin - capsule.to, ray.direction, capsule.radius));
    const auto across = [&](const Vector3& v) { return v - axis * Dot(v, axis); };
    const float side = EntryIntoBall(across(offset), across(ray.direction), capsule.radius);
    if (side >= ends) return ends;
    const float height = Dot(ray.PointAt(side) - capsule.from, axis);
    return height >= 0 && height <= Distance(capsule.from, capsule.to) ? side : ends;
}

}  // namespace

Bounds BoundsOf(const Shape& shape) {
    if (const auto* box = std::get_if<BoxShape>(&shape)) {
        return {box->center,
                {ReachAlong(*box, Vector3::right), ReachAlong(*box, Vector3::up), ReachAlong(*box, Vector3::forward)}};
    }
    const auto& capsule = std::get<CapsuleShape>(shape);
    Bounds bounds{capsule.from, Vector3::one * capsule.radius};
    bounds.Enclose(Bounds{capsule.to, bounds.extents});
    return bounds;
}

std::optional<float> Intersect(const Ray& ray, const Shape& shape) {
    const float entry = std::visit([&](const auto& solid) { return EntryInto(ray, solid); }, shape);
    return entry < farthest ? std::optional(entry) : std::nullopt;
}

std::optional<ContactPoint> FindContact(const Shape& shape, const Shape& other, float margin) {
    const ContactPoint contact =
        std::visit([](const auto& a, const auto& b) { return ContactBetween(a, b); }, shape, other);
    const bool isTouching = std::isfinite(contact.separation) && contact.separation <= margin;
    return isTouching ? std::optional(contact) : std::nullopt;
}

}  // namespace rail::engine
