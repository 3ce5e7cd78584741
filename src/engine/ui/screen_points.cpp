/*
 * Converts between screen points and the world or local space of a rectangle. ScreenToWorld meets
 * the rectangle's plane with a ray, and ScreenToLocal and ContainsScreenPoint build on its result.
 * A null camera means that world x and y are already screen coordinates.
 */
#include "engine/ui/screen_points.h"

#include "engine/math/ray.h"
#include "engine/render/camera.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

std::optional<Vector3> ScreenToWorld(const RectTransform& rectangle, Vector2 screen, const Camera* camera) {
    // Starts the ray well before z = 0, so that rectangles with a moderately negative z still lie
    // ahead of it.
    constexpr float farBefore = 10000;
    const Ray ray = camera != nullptr ? camera->ScreenPointToRay(ToVector3(screen))
                                      : Ray{.origin = ToVector3(screen, -farBefore), .direction = Vector3::forward};
    const std::optional<float> distance = Plane::Through(rectangle.Position(), rectangle.Forward()).Hit(ray);
    // No point exists when the ray misses the plane; ContainsScreenPoint turns that into false.
    if (!distance) return std::nullopt;
    return ray.PointAt(*distance);
}

std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, Vector2 screen, const Camera* camera) {
    const std::optional<Vector3> world = ScreenToWorld(rectangle, screen, camera);
    if (!world) return std::nullopt;
    return ToVector2(rectangle.InverseTransformPoint(*world));
}

bool ContainsScreenPoint(const RectTransform& rectangle, Vector2 screen, const Camera* camera) {
    const std::optional<Vector2> local = ScreenToLocal(rectangle, screen, camera);
    if (!local || !rectangle.GetRect().Contains(*local)) return false;
    const Vector3 scale = rectangle.LossyScale();  // every point is at the centre of what was scaled to nothing
    return scale.x != 0 && scale.y != 0;
}

Vector2 WorldToScreen(Vector3 world, const Camera* camera) {
    return ToVector2(camera != nullptr ? camera->WorldToScreenPoint(world) : world);
}

}  // namespace rail::engine
