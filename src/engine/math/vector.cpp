/*
 * Signed angles and stepwise rotation, built on the unsigned Angle. That gives only a size in
 * degrees, so the signed versions take their sign from a cross product, and RotateTowards converts
 * its limit from radians before comparing.
 */
#include "engine/math/vector.h"

#include "engine/math/quaternion.h"

namespace rail::engine {

float SignedAngle(const Vector2& from, const Vector2& to) {
    const float angle = Angle(from, to);
    return from.x * to.y - from.y * to.x < 0 ? -angle : angle;
}

float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis) {
    const float angle = Angle(from, to);
    return Dot(axis, Cross(from, to)) < 0 ? -angle : angle;
}

Vector3 RotateTowards(const Vector3& from, const Vector3& to, float maxRadians, float maxLengthChange) {
    const float fromLength = Length(from);
    const float toLength = Length(to);
    const float length = fromLength + Clamp(toLength - fromLength, -maxLengthChange, maxLengthChange);
    const Vector3 start = Normalize(from);
    const Vector3 end = Normalize(to);
    // A zero vector has no direction, so the result borrows the other one's. Two zeros give zero.
    if (start == Vector3::zero || end == Vector3::zero) return (start == Vector3::zero ? end : start) * length;

    const float angle = Angle(start, end);
    const float step = maxRadians * radiansToDegrees;
    // Returning `end` itself avoids turning past it.
    if (angle <= step) return end * length;

    Vector3 axis = Normalize(Cross(start, end));
    // For a nearly vertical `start`, the cross product with up would vanish too, so right replaces
    // it.
    if (axis == Vector3::zero) {
        // Opposite directions: any perpendicular axis works.
        axis = Normalize(Cross(start, std::abs(start.y) < 0.9f ? Vector3::up : Vector3::right));
    }
    return Quaternion::AngleAxis(step, axis) * start * length;
}

}  // namespace rail::engine
