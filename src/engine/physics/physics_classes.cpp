/*
 * Registers the physics types with the class registry: colliders, the rigid body, the raycaster,
 * and the contact and hit records that they hand out. Collider is added before the box and capsule
 * that name it as their base, and it carries the members they share. PolygonCollider derives from
 * Behaviour directly, so it has no center, isTrigger or bounds.
 */
#include "engine/physics/physics_classes.h"

#include "base/registry/class_builder.h"
#include "engine/physics/physics.h"
#include "engine/physics/polygon_collider.h"
#include "engine/time/service_members.h"

namespace rail::engine {

void DescribePhysics(ClassRegistry& classes) {
    classes.Add<PolygonCollider, Behaviour>("Engine.PolygonCollider")
        .Field("paths", &PolygonCollider::paths)
        .Field("offset", &PolygonCollider::offset)
        .Method("Contains", &PolygonCollider::Contains);
    classes.Add<Collider, Behaviour>("Engine.Collider")
        .Field("center", &Collider::center)
        .Field("isTrigger", &Collider::isTrigger)
        .Property("bounds", &Collider::GetBounds);
    classes.Add<BoxCollider, Collider>("Engine.BoxCollider").Field("size", &BoxCollider::size);
    classes.Add<CapsuleCollider, Collider>("Engine.CapsuleCollider")
        .Field("radius", &CapsuleCollider::radius)
        .Field("height", &CapsuleCollider::height)
        .Field("direction", &CapsuleCollider::direction);
    // The target of MovePosition is private and not a field here, so a move that was asked for
    // waits for the next physics step.
    classes.Add<RigidBody, Behaviour>("Engine.RigidBody")
        .Field("velocity", &RigidBody::velocity)
        .Field("useGravity", &RigidBody::useGravity)
        .Field("isKinematic", &RigidBody::isKinematic)
        .Method("MovePosition", &RigidBody::MovePosition);
    classes.Add<ContactPoint>("Engine.ContactPoint")
        .Field("point", &ContactPoint::point)
        .Field("normal", &ContactPoint::normal)
        .Field("separation", &ContactPoint::separation);
    classes.Add<Collision>("Engine.Collision")
        .Field("collider", &Collision::collider)
        .Field("contact", &Collision::contact)
        .Field("contactCount", &Collision::contactCount);
    classes.Add<PhysicsRaycaster, Behaviour>("Engine.PhysicsRaycaster")
        .Field("eventMask", &PhysicsRaycaster::eventMask);
    classes.Add<ColliderHit>("Engine.ColliderHit")
        .Field("collider", &ColliderHit::collider)
        .Field("point", &ColliderHit::point)
        .Field("distance", &ColliderHit::distance);
    // RaycastAll is a member of the Physics service, so callService wraps it to be registered as a
    // static. The defaults match those in C++: unlimited distance, and -1, which has the bits of
    // all layers set.
    classes.Add<Physics>("Engine.Physics")
        .Static("RaycastAll", callService<&Physics::RaycastAll>, {Physics::unlimited, -1});
}

}  // namespace rail::engine
