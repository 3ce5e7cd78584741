#pragma once

#include "engine/math/vector.h"

namespace rail::engine {

struct SmoothStep {
    float smoothTime = 0;  // roughly the seconds needed to reach the target
    float maxSpeed = std::numeric_limits<float>::infinity();
    float deltaTime = 0;
};

// One step of a critically damped spring towards a target, which may move. The caller keeps `velocity` between steps.
float SmoothDamp(float current, float target, float& velocity, const SmoothStep& step);
Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, const SmoothStep& step);
float SmoothDampAngle(float current, float target, float& velocity, const SmoothStep& step);  // the short way round

}  // namespace rail::engine
