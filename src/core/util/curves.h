#pragma once

#include <cstdint>

#include "engine/math/vector.h"
#include "engine/scene/behaviour.h"

namespace rail {

// Quadratic Bézier curves. Nothing here clamps `t`.
class Bezier {
public:
    using Vector3 = engine::Vector3;

    static Vector3 GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, float t);
    static Vector3 GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, float t);
};

struct BezierSegment {
    engine::Vector3 GetPoint(float t) const { return Bezier::GetPoint(startPoint, controlPoint, endPoint, t); }
    engine::Vector3 GetDirection(float t) const;  // of length 1

    engine::Vector3 startPoint;
    engine::Vector3 controlPoint;
    engine::Vector3 endPoint;
};

// The arc of a thrown ball.
class Parabola final : public engine::Behaviour {
public:
    void Init(engine::Vector3 s, engine::Vector3 e);

    engine::Vector3 CalculateParabola(float t) const;
    // The `t` at which the falling half passes the height `y`, to about a thousandth; 1 if it never does.
    float GetTargetPersent(float y) const;
    // Whether the arc at `last + additaiton` is below `y` (-1), at it (0) or above it (1).
    std::int32_t CheckNearTarget(float y, float last, float additaiton) const;

    engine::Vector3 start;
    engine::Vector3 end;
    float maxHeight = 15;  // world height of the control point; between ends at height 0 the arc rises to half of it
};

}  // namespace rail
