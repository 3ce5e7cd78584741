#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// A smooth curve through control points, addressed by the distance from its start. Distances are measured in local
// space. Beyond its ends the curve continues in a straight line.
class Spline final : public Behaviour {
public:
    struct Pose {
        Vector3 point;
        Vector3 tangent;  // points towards the end; roughly unit length
    };

    const std::vector<Vector3>& Points() const { return _points; }  // in local space
    void SetPoints(std::vector<Vector3> points);                    // throws if the curve has no finite length

    float Length() const { return _distances.back(); }
    Pose LocalPoseAt(float distance) const;   // a binary search
    Vector3 PointAt(float distance) const;    // in world space
    Vector3 TangentAt(float distance) const;  // in local space, normalized

private:
    std::vector<Vector3> _points;
    // The curve as a polyline, with at least one sample. The distances ascend strictly.
    std::vector<float> _distances{0};
    std::vector<Pose> _samples{{.point = {}, .tangent = Vector3::forward}};
};

}  // namespace rail::engine
