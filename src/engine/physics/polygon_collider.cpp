/*
 * Tests whether a world point lies within a polygon's outlines, after taking it into local space
 * and subtracting the offset.
 */
#include "engine/physics/polygon_collider.h"

#include "engine/scene/transform.h"

namespace rail::engine {

bool PolygonCollider::Contains(Vector2 world) const {
    if (!IsActiveAndEnabled()) return false;
    const Vector2 point =
        ToVector2(GetTransform().InverseTransformPoint(ToVector3(world, GetTransform().Position().z))) - offset;
    bool isInside = false;
    for (const std::vector<Vector2>& path : paths) {
        for (std::size_t i = 0; i < path.size(); ++i) {
            const Vector2 a = path[i], b = path[(i + 1) % path.size()];
            // Even-odd rule: count the edges crossed by a ray to the right.
            if ((a.y > point.y) == (b.y > point.y)) continue;
            // Horizontal edges were skipped above, so the divisor isn't zero. For an edge from (0,
            // 0) to (4, 4) and the point (1, 2), the crossing is at x = 2, right of the point, and
            // flips the result.
            if (point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) isInside = !isInside;
        }
    }
    return isInside;
}

}  // namespace rail::engine
