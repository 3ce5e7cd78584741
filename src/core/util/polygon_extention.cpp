/*
 * Limits a widget's hit test to its polygon collider, which is looked up on first use and then
 * cached.
 */
#include "core/util/polygon_extention.h"

#include "base/error/exception.h"
#include "engine/scene/game_object.h"
#include "engine/ui/screen_points.h"

namespace rail {

const engine::PolygonCollider& PolygonExtention::polygon() const {
    // While the reference is empty, each call looks again, so a collider added after a failed test
    // is found.
    if (!_polygon) _polygon = GetComponent<engine::PolygonCollider>();
    if (!_polygon) {
        throw NullReferenceException("\"" + Owner().name.Str() +
                                     "\" uses a polygon hit area, but has no polygon collider");
    }
    return *_polygon;
}

bool PolygonExtention::IsHitValid(engine::Vector2 screen, const engine::Camera* camera) const {
    // Without a camera, the screen point is compared with the polygon directly.
    if (camera == nullptr) return polygon().Contains(screen);
    const auto world = engine::ScreenToWorld(Rectangle(), screen, camera);
    return world && polygon().Contains(engine::ToVector2(*world));
}

}  // namespace rail
