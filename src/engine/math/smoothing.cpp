/*
 * Moves a value towards a target like a damped spring, one time step per call. The scalar and
 * vector overloads share one template, which needs the scalar Dot and Length defined here. The
 * angle version unwraps its target and then uses the scalar one. The velocity is read and
 * rewritten by each step.
 */
#include "engine/math/smoothing.h"

namespace rail::engine {

namespace {

constexpr float Dot(float a, float b) { return a * b; }
float Length(float value) { return std::abs(value); }

template <class T>
T Damp(const T& current, const T& target, T& velocity, const SmoothStep& step) {
    // Keeps omega finite when smoothTime is 0.
    const float smoothTime = std::max(0.0001f, step.smoothTime);
    const float omega = 2.0f / smoothTime;
    const float x = omega * step.deltaTime;
    // Approximates exp(-x) well enough for frame-sized steps.
    const float decay = 1.0f / (1.0f + x + 0.48f * x * x + 0.235f * x * x * x);

    T offset = current - target;
    const float longest = step.maxSpeed * smoothTime;
    const float length = Length(offset);
    // Limits the speed by aiming at a nearer point: with maxSpeed 10 and smoothTime 0.5, an offset
    // of 20 becomes 5.
    if (length > longest) offset = offset / length * longest;

    const T push = (velocity + omega * offset) * step.deltaTime;
    velocity = (velocity - omega * push) * decay;
    const T next = (current - offset) + (offset + push) * decay;
    // The product is positive once `next` has passed the real target. The step then ends exactly
    // there, at rest, instead of overshooting.
    if (Dot(target - current, next - target) <= 0) return next;
    velocity = T{};
    return target;
}

}  // namespace

float SmoothDamp(float current, float target, float& velocity, const SmoothStep& step) {
    return Damp(current, target, velocity, step);
}

Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, const SmoothStep& step) {
    return Damp(current, target, velocity, step);
}

float SmoothDampAngle(float current, float target, float& velocity, const SmoothStep& step) {
    // From 350 to 10 the target becomes 370, so the result can leave the 0 to 360 range.
    return SmoothDamp(current, current + DeltaAngle(current, target), velocity, step);
}

}  // namespace rail::engine
