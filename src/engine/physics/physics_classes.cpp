#include "engine/physics/physics_classes.h"

#include "base/registry/class_builder.h"
#include "engine/physics/polygon_collider.h"

namespace rail::engine {

void DescribePhysics(ClassRegistry& classes) {
    classes.Add<PolygonCollider, Behaviour>("Engine.PolygonCollider")
        .Field("paths", &PolygonCollider::paths)
        .Field("offset", &PolygonCollider::offset)
        .Method("Contains", &PolygonCollider::Contains);
}

}  // namespace rail::engine
