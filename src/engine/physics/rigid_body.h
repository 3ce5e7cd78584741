#pragma once

#include <optional>

#include "engine/math/vector.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// Moves its object in the physics step and makes its colliders report contacts. It is pushed out of solid colliders,
// without bounce, friction or spin.
class RigidBody final : public Behaviour {
public:
    void MovePosition(Vector3 position) { _target = position; }  // takes effect in the next physics step

    Vector3 velocity;
    bool useGravity = true;
    bool isKinematic = false;  // moved only by `MovePosition` and its transform

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Physics;

    void Advance(float seconds, const Vector3& gravity);
    void PushOut(const Vector3& normal, float depth);

    std::optional<Vector3> _target;
};

}  // namespace rail::engine
