#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/service.h"

namespace rail::engine {

struct ColliderHit {
    Ref<Collider> collider;
    Vector3 point;
    float distance = 0;
};

// Lets the pointer reach the colliders that its object's camera sees, behind all widgets.
class PhysicsRaycaster final : public Behaviour {
public:
    std::vector<ColliderHit> Raycast(Vector2 screen) const;  // nearest first; empty without an enabled camera

    int eventMask = -1;  // one bit per layer

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// Casts rays at the enabled colliders. Each fixed step it moves the rigid bodies and reports their contacts; a scene
// without bodies costs nothing.
class Physics : public Service<Physics> {
public:
    static constexpr float unlimited = std::numeric_limits<float>::infinity();

    Physics();

    // Both also hit triggers.
    std::optional<ColliderHit> Raycast(const Ray& ray, float maxDistance = unlimited, int layerMask = -1) const;
    std::vector<ColliderHit> RaycastAll(const Ray& ray, float maxDistance = unlimited,
                                        int layerMask = -1) const;  // nearest first

    const std::vector<PhysicsRaycaster*>& Raycasters() const { return _raycasters; }

    Vector3 gravity{0, -9.81f, 0};

private:
    friend class Collider;
    friend class PhysicsRaycaster;
    friend class RigidBody;

    struct Placed {
        Collider* collider;
        RigidBody* body;
        Shape shape;
        Bounds bounds;
    };
    struct Touch {
        Ref<Collider> first, second;
        ContactPoint contact;  // as `first` sees it
        bool isTrigger;
    };
    enum class Change : std::uint8_t { Enter, Stay, Exit };

    void Step();
    void FindTouches();
    void Resolve(const Placed& first, const Placed& second);
    static void Report(const Touch& touch, Change change);

    // The enabled ones, in the order they were enabled.
    std::vector<Collider*> _colliders;
    std::vector<RigidBody*> _bodies;
    std::vector<PhysicsRaycaster*> _raycasters;

    std::vector<Placed> _placed;  // a member to reuse the capacity
    std::vector<Touch> _touches, _lastTouches;
};

}  // namespace rail::engine
