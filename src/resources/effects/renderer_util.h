#pragma once

#include <vector>

#include "engine/math/vector.h"

namespace rail {

namespace engine {
class Camera;
class LODGroup;
class Renderer;
class Transform;
}  // namespace engine

// Estimates the on-screen size of objects.
class RendererUtil {
public:
    using Points = std::vector<engine::Vector2>;

    // The longest side of its bounds divided by the squared distance.
    static float CalculateScaledArea(const engine::Renderer& renderer, const engine::Camera& cam);
    static float CalculateScreenArea(const engine::Renderer& renderer, const engine::Camera& camera);  // in pixels
    static Points CalculateScreenPoints(const engine::Renderer& renderer, const engine::Camera& camera);
    static engine::Vector2 WorldToPoint(const engine::Vector3& p, const engine::Camera& c);  // clamped to the screen
    // Projects a point onto the camera's near plane. A point out of view is returned unchanged.
    static engine::Vector3 ProjectPointOntoNearPlane(const engine::Vector3& point, const engine::Camera& camera);
    // Returns the hull's vertices clockwise, with the lowest last.
    static Points CalculateConvexHull(Points points);
    static float CalculatePolygonArea(const Points& polygon);
    static float Cross(const engine::Vector2& O, const engine::Vector2& A, const engine::Vector2& B);

    // The LOD level that a camera (by default the current one) shows, or -1 if the group is culled.
    static int GetVisibleLOD(const engine::LODGroup& lodGroup, const engine::Camera* camera = nullptr);
    static int GetMaxLOD(const engine::LODGroup& lodGroup);
    // As a fraction of the screen height.
    static float GetRelativeHeight(const engine::LODGroup& lodGroup, const engine::Camera& camera);
    static float DistanceToRelativeHeight(const engine::Camera& camera, float distance, float size);
    static float GetWorldSpaceSize(const engine::LODGroup& lodGroup);
    static float GetWorldSpaceScale(const engine::Transform& t);
};

}  // namespace rail
