/*
 * Estimates how large objects look to a camera, and answers questions about LOD groups. The
 * precise path projects the eight corners of the bounds to the screen, wraps them in a convex hull
 * and measures its area in pixels. `CalculateScaledArea` is a cheaper measure that needs no
 * projection. The LOD functions mostly pass on to `LODGroup`.
 */
#include "resources/effects/renderer_util.h"

#include <algorithm>
#include <cmath>

#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/render/lod_group.h"
#include "engine/scene/transform.h"

namespace rail {

using engine::Camera;
using engine::LODGroup;
using engine::Vector2;
using engine::Vector3;

// Divides the area of the largest box face by the squared distance. A 2 × 3 × 1 box at distance 10
// gives 6 / 100 = 0.06. The result ranks objects and is not in pixels.
float RendererUtil::CalculateScaledArea(const engine::Renderer& renderer, const Camera& cam) {
    const engine::Bounds bounds = renderer.GetBounds();
    const Vector3 s = bounds.Size(), toCentre = bounds.center - cam.GetTransform().Position();
    return std::max({s.x * s.y, s.z * s.y, s.x * s.z}) / Dot(toCentre, toCentre);
}

// Measures the outline of the bounding box, so it usually exceeds the area of the mesh itself.
float RendererUtil::CalculateScreenArea(const engine::Renderer& renderer, const Camera& camera) {
    return CalculatePolygonArea(CalculateConvexHull(CalculateScreenPoints(renderer, camera)));
}

RendererUtil::Points RendererUtil::CalculateScreenPoints(const engine::Renderer& renderer, const Camera& camera) {
    const engine::Bounds bounds = renderer.GetBounds();
    const Vector3 min = bounds.Min(), max = bounds.Max();
    // All eight are needed, because which corners form the outline depends on the view.
    const Vector3 corners[] = {
        min,
        max,
        {min.x, min.y, max.z},
        {min.x, max.y, min.z},
        {max.x, min.y, min.z},
        {min.x, max.y, max.z},
        {max.x, min.y, max.z},
        {max.x, max.y, min.z},
    };
    Points points;
    for (const Vector3& corner : corners) points.push_back(WorldToPoint(corner, camera));
    return points;
}

Vector2 RendererUtil::WorldToPoint(const Vector3& p, const Camera& c) {
    Vector3 seen = c.WorldToScreenPoint(p);
    if (seen.z < 0) seen = c.WorldToScreenPoint(ProjectPointOntoNearPlane(p, c));
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    // Clamping keeps off-screen parts from adding area. A box wholly beyond the right edge
    // collapses onto that edge and measures 0.
    return {std::clamp(seen.x, 0.0f, static_cast<float>(screen.width)),
            std::clamp(seen.y, 0.0f, static_cast<float>(screen.height))};
}

Vector3 RendererUtil::ProjectPointOntoNearPlane(const Vector3& point, const Camera& camera) {
    const Vector3 eye = camera.GetTransform().Position(), fromEye = point - eye;
    const float depth = Dot(fromEye, camera.GetTransform().Forward());
    // Slides the point along its ray from the eye until its depth equals the near distance. With a
    // near plane at 0.5 and a depth of 5, the offset shrinks to a tenth.
    return depth > 0 ? eye + fromEye * (camera.nearClipPlane / depth) : point;
}

// A Graham scan: start at the lowest point, visit the others by angle around it, and drop each
// point that turns out to lie inside or on an edge.
RendererUtil::Points RendererUtil::CalculateConvexHull(Points points) {
    // Also guarantees that `points.front()` exists below, after the pivot is removed.
    if (points.size() < 3) return points;
    // Ties go to the smaller x, so no point lies directly left of the pivot and the angles start
    // at 0.
    const auto lowest = std::ranges::min_element(
        points, [](const Vector2& a, const Vector2& b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    // Copied, because erasing the element invalidates the iterator.
    const Vector2 pivot = *lowest;
    points.erase(lowest);
    // Sort by angle. Of collinear points the farthest, which is the hull vertex, comes last.
    std::ranges::stable_sort(points, {}, [&](const Vector2& p) {
        const Vector2 fromPivot = p - pivot;
        return std::pair(std::atan2(fromPivot.y, fromPivot.x), Dot(fromPivot, fromPivot));
    });

    // The pivot is never popped, as the loop below stops at one point. Duplicates of the pivot
    // sort first, at angle and distance 0, and are dropped when a different point follows.
    Points hull{pivot, points.front()};
    for (std::size_t i = 1; i < points.size(); ++i) {
        // Drop points that don't make a left turn.
        while (hull.size() > 1 && Cross(hull[hull.size() - 2], hull.back(), points[i]) <= 0) hull.pop_back();
        hull.push_back(points[i]);
    }
    std::ranges::reverse(hull);
    return hull;
}

// The shoelace formula. For (0, 0), (4, 0), (0, 3) the terms are 0, 12 and 0, so the area is 6.
// One or two points give 0, and so does an empty list.
float RendererUtil::CalculatePolygonArea(const Points& polygon) {
    float twice = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        // The modulo joins the last vertex to the first.
        const Vector2 &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        twice += a.x * b.y - b.x * a.y;
    }
    // The sign of the sum depends on the winding, so either direction works.
    return std::abs(twice) / 2;
}

// Positive if the path from O through A to B turns left with y pointing up, negative if right, 0
// if straight. O (0, 0), A (1, 0), B (1, 1) gives 1.
float RendererUtil::Cross(const Vector2& O, const Vector2& A, const Vector2& B) {
    return (A.x - O.x) * (B.y - O.y) - (A.y - O.y) * (B.x - O.x);
}

int RendererUtil::GetVisibleLOD(const LODGroup& lodGroup, const Camera* camera) {
    if (camera == nullptr) camera = Camera::Current();
    // -1 also stands for having no camera at all.
    return camera == nullptr ? -1 : lodGroup.VisibleLevel(*camera);
}

// The index of the last level, or -1 for a group without levels.
int RendererUtil::GetMaxLOD(const LODGroup& lodGroup) { return static_cast<int>(lodGroup.levels.size()) - 1; }

float RendererUtil::GetRelativeHeight(const LODGroup& lodGroup, const Camera& camera) {
    return lodGroup.RelativeHeight(camera);
}

float RendererUtil::DistanceToRelativeHeight(const Camera& camera, float distance, float size) {
    return LODGroup::RelativeHeight(camera, distance, size);
}

float RendererUtil::GetWorldSpaceSize(const LODGroup& lodGroup) { return lodGroup.WorldSize(); }

float RendererUtil::GetWorldSpaceScale(const engine::Transform& t) {
    const Vector3 scale = t.LossyScale();
    // Mirrored objects have negative scales, so (-3, 1, 2) gives 3.
    return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
}

}  // namespace rail
