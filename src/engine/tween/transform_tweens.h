#pragma once

#include <cstdint>

#include "base/object/shared.h"
#include "engine/math/vector.h"
#include "engine/tween/tween.h"

namespace rail::engine {

class Transform;

enum class Axis : std::uint8_t { X, Y, Z };

// A way that jitters about the place where it began and ends there.
struct Shaking {
    Vector3 strength;       // how far it goes on each axis
    int vibrato = 10;       // jolts a second
    float randomness = 90;  // degrees by which a jolt may miss the opposite of the last; 0 shakes along one line
    bool snapping = false;  // to whole numbers
    bool fadeOut = true;
};

Shared<Tween> Move(Transform& transform, Vector3 end, float seconds);
Shared<Tween> Move(Transform& transform, Axis axis, float end, float seconds);
Shared<Tween> MoveLocal(Transform& transform, Vector3 end, float seconds);
Shared<Tween> MoveLocal(Transform& transform, Axis axis, float end, float seconds);
Shared<Tween> Rotate(Transform& transform, Vector3 endAngles, float seconds);  // the short way
Shared<Tween> RotateLocal(Transform& transform, Vector3 endAngles, float seconds);
Shared<Tween> Scale(Transform& transform, Vector3 end, float seconds);
Shared<Tween> ShakePosition(Transform& transform, const Shaking& shaking, float seconds);
Shared<Tween> ShakeRotation(Transform& transform, const Shaking& shaking, float seconds);

}  // namespace rail::engine
