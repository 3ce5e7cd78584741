#pragma once

#include "base/object/ref.h"
#include "engine/physics/shapes.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/transform.h"

namespace rail::engine {

// A solid that rays hit and rigid bodies touch. It belongs to the nearest rigid body on its object or above it.
class Collider : public Behaviour {
public:
    virtual Shape WorldShape() const = 0;
    Bounds GetBounds() const;  // in world space; a point at the object's position while disabled

    Vector3 center;          // in local space
    bool isTrigger = false;  // bodies pass through and are only reported

protected:
    void OnEnable() override;
    void OnDisable() override;
};

class BoxCollider final : public Collider {
public:
    Shape WorldShape() const override;

    Vector3 size{1, 1, 1};
};

class CapsuleCollider final : public Collider {
public:
    Shape WorldShape() const override;

    float radius = 0.5f;
    float height = 1;   // including both caps
    int direction = 1;  // the long axis: 0 is x, 1 y, 2 z
};

struct Collision {
    Ref<Collider> collider;  // the other one
    ContactPoint contact;    // all zero when the collision ends
    int contactCount = 0;
};

// A component that is told about the contacts of the colliders on its object, or of the rigid body on its object.
class ContactListener {
public:
    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnCollisionStay(const Collision&) {}
    virtual void OnCollisionExit(const Collision&) {}
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}

protected:
    ~ContactListener() = default;
};

}  // namespace rail::engine
