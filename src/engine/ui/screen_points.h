#pragma once

#include <optional>

#include "engine/math/vector.h"

namespace rail::engine {

class Camera;
class RectTransform;

// Where a point of the screen lies on a rectangle's plane, and back. Without a camera the world's
// points are pixels. None where the plane can't be seen.
std::optional<Vector3> ScreenToWorld(const RectTransform& rectangle, Vector2 screen, const Camera* camera);
std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, Vector2 screen, const Camera* camera);
bool ContainsScreenPoint(const RectTransform& rectangle, Vector2 screen, const Camera* camera);
Vector2 WorldToScreen(Vector3 world, const Camera* camera);

}  // namespace rail::engine
