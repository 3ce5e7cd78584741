/*
 * Turns the settings of colliders into shapes in world space and keeps the list of enabled
 * colliders in Physics up to date. Shapes are computed anew on each call, so they follow the
 * transform.
 */
#include "engine/physics/collider.h"

#include <algorithm>

#include "engine/physics/physics.h"

namespace rail::engine {

namespace {

// A local box in world space.
BoxShape PlaceBox(const Transform& transform, const Vector3& center, const Vector3& size) {
    const Quaternion rotation = transform.Rotation();
    const Vector3 extents = size * transform.LossyScale() * 0.5f;
    return {.center = transform.TransformPoint(center),
            .axes = {rotation * Vector3::right, rotation * Vector3::up, rotation * Vector3::forward},
            .extents = {std::abs(extents.x), std::abs(extents.y), std::abs(extents.z)}};
}

}  // namespace

Bounds Collider::GetBounds() const {
    return IsActiveAndEnabled() ? BoundsOf(WorldShape()) : Bounds{GetTransform().Position(), {}};
}

void Collider::OnEnable() { Physics::Get()._colliders.push_back(this); }

void Collider::OnDisable() { std::erase(Physics::Get()._colliders, this); }

Shape BoxCollider::WorldShape() const { return PlaceBox(GetTransform(), center, size); }

Shape CapsuleCollider::WorldShape() const {
    // A box of size 2 has the absolute scale along each axis as its extents.
    const BoxShape scale = PlaceBox(GetTransform(), center, {2, 2, 2});
    const auto axis = static_cast<std::size_t>(Clamp(direction, 0, 2));
    const float worldRadius = std::abs(radius) * std::max(scale.extents[(axis + 1) % 3], scale.extents[(axis + 2) % 3]);
    // The height includes the caps: at scale 1, height 2 and radius 0.5 leave 1 - 0.5 = 0.5 on
    // each side of the center. A height below the diameter leaves 0, which makes a sphere.
    const Vector3 half = scale.axes[axis] * std::max(height * scale.extents[axis] / 2 - worldRadius, 0.0f);
    return CapsuleShape{.from = scale.center - half, .to = scale.center + half, .radius = worldRadius};
}

}  // namespace rail::engine
