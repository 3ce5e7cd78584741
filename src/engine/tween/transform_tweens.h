#pragma once

#include <cstdint>

#include "base/object/shared.h"
#include "engine/math/vector.h"
#include "engine/tween/tween.h"

namespace rail::engine {

class Transform;

enum class Axis : std::uint8_t { X, Y, Z };

// A shake around the starting value, which it returns to at the end.
struct ShakeOptions {
    Vector3 strength;       // amplitude per axis
    int vibrato = 10;       // shakes per second
    float randomness = 90;  // maximum deviation in degrees from a straight reversal
    bool snapping = false;  // round to integers
    bool fadeOut = true;
};

Shared<Tween> Move(Transform& transform, Vector3 end, float seconds);
Shared<Tween> Move(Transform& transform, Axis axis, float end, float seconds);
Shared<Tween> MoveLocal(Transform& transform, Vector3 end, float seconds);
Shared<Tween> MoveLocal(Transform& transform, Axis axis, float end, float seconds);
Shared<Tween> Rotate(Transform& transform, Vector3 endAngles, float seconds);  // the short way
Shared<Tween> RotateLocal(Transform& transform, Vector3 endAngles, float seconds);
Shared<Tween> Scale(Transform& transform, Vector3 end, float seconds);
// Around its place in its parent, which may move meanwhile.
Shared<Tween> ShakePosition(Transform& transform, const ShakeOptions& shaking, float seconds);
Shared<Tween> ShakeRotation(Transform& transform, const ShakeOptions& shaking, float seconds);

}  // namespace rail::engine
