/*
 * Evaluates quadratic curves and finds where an arc comes down to a given height. The search has
 * no closed formula: it halves its step towards the target, with `CheckNearTarget` telling it
 * which way to go.
 */
#include "core/util/curves.h"

#include <cmath>

namespace rail {

engine::Vector3 Bezier::GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, float t) {
    const float rest = 1 - t;
    return p0 * (rest * rest) + p1 * (2 * rest * t) + p2 * (t * t);
}

engine::Vector3 Bezier::GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, float t) {
    return (p1 - p0) * (2 * (1 - t)) + (p2 - p1) * (2 * t);
}

engine::Vector3 BezierSegment::GetDirection(float t) const {
    return engine::Normalize(Bezier::GetFirstDerivative(startPoint, controlPoint, endPoint, t));
}

void Parabola::Init(engine::Vector3 s, engine::Vector3 e) {
    start = s;
    end = e;
}

engine::Vector3 Parabola::CalculateParabola(float t) const {
    return Bezier::GetPoint(start, {(start.x + end.x) / 2, maxHeight, (start.z + end.z) / 2}, end, t);
}

float Parabola::GetTargetPersent(float y) const {
    constexpr int probeCount = 10;
    // With both ends at height 0 and `y` 5.625, the probe at 0.5 finds 7.5 and goes right; the one
    // at 0.75 hits and ends the search.
    if (CalculateParabola(0.5f).y < y || end.y > y) return 1;
    float t = 0;
    float step = 1;
    std::int32_t direction = 1;
    for (int probe = 0; probe < probeCount && direction != 0; ++probe) {
        // The magnitude halves on each probe and the sign is the last answer, so above moves later
        // and below moves back.
        step = std::abs(step) * 0.5f * static_cast<float>(direction);
        direction = CheckNearTarget(y, t, step);
        t += step;
    }
    return t;
}

std::int32_t Parabola::CheckNearTarget(float y, float last, float additaiton) const {
    const float above = CalculateParabola(last + additaiton).y - y;
    if (std::abs(above) < 0.0001f) return 0;
    return above < 0 ? -1 : 1;
}

}  // namespace rail
