/*
 * Records where the object has been and hands the path to the ribbon code, newest point first.
 * `LateUpdate` drops expired points from the front and adds the current position at the back if
 * the object has moved.
 */
#include "engine/render/trail_renderer.h"

#include "engine/scene/transform.h"
#include "engine/time/clock.h"

namespace rail::engine {

Bounds TrailRenderer::LocalBounds() const {
    Bounds bounds;
    for (const Point& point : _points) bounds.Enclose(GetTransform().InverseTransformPoint(point.position));
    return bounds;
}

std::vector<Vector3> TrailRenderer::WorldPoints() const {
    std::vector<Vector3> points;
    for (auto point = _points.rbegin(); point != _points.rend(); ++point) points.push_back(point->position);
    return points;
}

void TrailRenderer::LateUpdate() {
    const double now = Clock::Get().Time();
    while (!_points.empty() && now - _points.front().time > time) _points.pop_front();
    const Vector3 position = GetTransform().Position();
    // A resting object keeps a point, since its position is added again once the last one expires.
    if (_points.empty() || _points.back().position != position) _points.push_back({position, now});
}

}  // namespace rail::engine
