#pragma once

#include "engine/math/vector.h"

namespace rail::engine {

struct SmoothStep {
    float smoothTime = 0;  // seconds, about what the way takes
    float maxSpeed = std::numeric_limits<float>::infinity();
    float deltaTime = 0;
};

// One step towards a target that may move, like a spring that never swings past it. `velocity` is
// kept from step to step by the caller.
float SmoothDamp(float current, float target, float& velocity, const SmoothStep& step);
Vector2 SmoothDamp(const Vector2& current, const Vector2& target, Vector2& velocity, const SmoothStep& step);
Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, const SmoothStep& step);
float SmoothDampAngle(float current, float target, float& velocity, const SmoothStep& step);  // the short way round

}  // namespace rail::engine
