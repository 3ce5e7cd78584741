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

// How large things are on the screen.
class RendererUtil {
public:
    using Points = std::vector<engine::Vector2>;

    // The largest side of its box by the square of its distance.
    static float CalculateScaledArea(const engine::Renderer& renderer, const engine::Camera& cam);
    static float CalculateScreenArea(const engine::Renderer& renderer, const engine::Camera& camera);  // in pixels
    static Points CalculateScreenPoints(const engine::Renderer& renderer, const engine::Camera& camera);
    static engine::Vector2 WorldToPoint(const engine::Vector3& p, const engine::Camera& c);  // within the screen
    // Where the camera sees the point on its near plane; what it can't see stays where it is.
    static engine::Vector3 ProjectPointOntoNearPlane(const engine::Vector3& point, const engine::Camera& camera);
    // Its corners with the clock, the lowest last.
    static Points CalculateConvexHull(Points points);
    static float CalculatePolygonArea(const Points& polygon);
    static float Cross(const engine::Vector2& O, const engine::Vector2& A, const engine::Vector2& B);

    // The level that a camera shows, by default the one that draws just now; -1 when the group is too small.
    static int GetVisibleLOD(const engine::LODGroup& lodGroup, const engine::Camera* camera = nullptr);
    static int GetMaxLOD(const engine::LODGroup& lodGroup);
    static float GetRelativeHeight(const engine::LODGroup& lodGroup, const engine::Camera& camera);  // of the screen
    static float DistanceToRelativeHeight(const engine::Camera& camera, float distance, float size);
    static float GetWorldSpaceSize(const engine::LODGroup& lodGroup);
    static float GetWorldSpaceScale(const engine::Transform& t);
};

}  // namespace rail
