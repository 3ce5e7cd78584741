/*
 * Moves rigid bodies for Physics, which calls Advance at the start of a step and PushOut for each
 * overlap it resolves.
 */
#include "engine/physics/rigid_body.h"

#include <algorithm>
#include <utility>

#include "engine/physics/physics.h"

namespace rail::engine {

void RigidBody::OnEnable() { Physics::Get()._bodies.push_back(this); }

void RigidBody::OnDisable() {
    std::erase(Physics::Get()._bodies, this);
    // Otherwise a move asked for before the body was disabled would take effect once it is enabled
    // again.
    _target.reset();
}

void RigidBody::Advance(float seconds, const Vector3& gravity) {
    Transform& transform = GetTransform();
    if (const auto target = std::exchange(_target, std::nullopt)) transform.SetPosition(*target);
    if (isKinematic) return;
    if (useGravity) velocity += gravity * seconds;
    if (velocity != Vector3::zero) transform.SetPosition(transform.Position() + velocity * seconds);
}

void RigidBody::PushOut(const Vector3& normal, float depth) {
    GetTransform().SetPosition(GetTransform().Position() + normal * depth);
    // Removes just the part of the velocity that goes into the surface: on a floor with normal (0,
    // 1, 0), (3, -2, 0) becomes (3, 0, 0), while (3, 2, 0) stays.
    velocity -= normal * std::min(Dot(velocity, normal), 0.0f);
}

}  // namespace rail::engine
