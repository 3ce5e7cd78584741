#pragma once

#include <optional>

#include "engine/math/vector.h"

namespace rail::engine {

class Camera;
class RectTransform;

// Convert between screen points and a rectangle's plane. Without a camera, world units are pixels. Return nullopt if
// the ray misses the plane.
std::optional<Vector3> ScreenToWorld(const RectTransform& rectangle, Vector2 screen, const Camera* camera);
std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, Vector2 screen, const Camera* camera);
bool ContainsScreenPoint(const RectTransform& rectangle, Vector2 screen, const Camera* camera);
Vector2 WorldToScreen(Vector3 world, const Camera* camera);

}  // namespace rail::engine
