/*
 * Builds rotations from angles, axes or directions, turns them back into angles, applies them to
 * vectors and blends them. Angles are in degrees on the outside and are halved on the way in,
 * because a quaternion holds the sine and cosine of half its angle. Directions are normalized
 * first, and those without a length give the identity. Rotating a vector assumes a quaternion of
 * unit length.
 */
#include "engine/math/quaternion.h"

namespace rail::engine {

namespace {

// The rotation whose matrix has these columns.
Quaternion FromAxes(const Vector3& right, const Vector3& up, const Vector3& forward) {
    // Start from the largest component, since the others are divided by it.
    if (right.x + up.y + forward.z > 0) {
        // This is 2w. For unrotated axes the sum is 4, so `twice` is 2 and w is 1.
        const float twice = std::sqrt(1 + right.x + up.y + forward.z);
        const float factor = 0.5f / twice;
        return {(up.z - forward.y) * factor, (forward.x - right.z) * factor, (right.y - up.x) * factor, twice * 0.5f};
    }
    // Here w may be near 0, so solve for the axis component with the largest diagonal entry. A
    // half turn about x has the diagonal (1, -1, -1), which gives `twice` = 2 and x = 1.
    if (right.x >= up.y && right.x >= forward.z) {
        const float twice = std::sqrt(1 + right.x - up.y - forward.z);
        const float factor = 0.5f / twice;
        return {twice * 0.5f, (right.y + up.x) * factor, (right.z + forward.x) * factor, (up.z - forward.y) * factor};
    }
    if (up.y > forward.z) {
        const float twice = std::sqrt(1 + up.y - right.x - forward.z);
        const float factor = 0.5f / twice;
        return {(up.x + right.y) * factor, twice * 0.5f, (forward.y + up.z) * factor, (forward.x - right.z) * factor};
    }
    const float twice = std::sqrt(1 + forward.z - right.x - up.y);
    const float factor = 0.5f / twice;
    return {(forward.x + right.z) * factor, (forward.y + up.z) * factor, twice * 0.5f, (right.y - up.x) * factor};
}

Vector3 AnyPerpendicular(const Vector3& direction) {
    // A cross product of nearly parallel vectors is too short to normalize well, so directions
    // close to the y axis use another partner.
    return Normalize(Cross(direction, std::abs(direction.y) < 0.9f ? Vector3::up : Vector3::right));
}

float DegreesOf(double radians) {
    const double degrees = radians * (180.0 / 3.14159265358979323846);
    // A rounding error near 0 must not become 359.99999.
    if (std::abs(degrees) < 1e-4) return 0;
    return static_cast<float>(degrees < 0 ? degrees + 360 : degrees);
}

}  // namespace

Quaternion Quaternion::Euler(const Vector3& angles) {
    const Vector3 half = angles * (degreesToRadians * 0.5f);
    // Turns about z first, then x, then y. EulerAngles relies on this order.
    return Quaternion{0, Sin(half.y), 0, Cos(half.y)} * Quaternion{Sin(half.x), 0, 0, Cos(half.x)} *
           Quaternion{0, 0, Sin(half.z), Cos(half.z)};
}

Quaternion Quaternion::AngleAxis(float angle, const Vector3& axis) {
    const Vector3 direction = Normalize(axis);
    if (direction == Vector3::zero) return identity;
    const float half = angle * (degreesToRadians * 0.5f);
    const Vector3 v = direction * Sin(half);
    return {v.x, v.y, v.z, Cos(half)};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
    const Vector3 front = Normalize(forward);
    if (front == Vector3::zero) return identity;
    const Vector3 side = Normalize(Cross(up, front));
    // `up` is parallel to the view direction or zero, so it can't fix the roll; take the shortest
    // turn instead.
    if (side == Vector3::zero) return FromToRotation(Vector3::forward, front);
    // The given `up` need not be perpendicular to `forward`, because the true one is rebuilt from
    // the other two axes.
    return FromAxes(side, Cross(front, side), front);
}

Quaternion Quaternion::FromToRotation(const Vector3& from, const Vector3& to) {
    const Vector3 start = Normalize(from);
    const Vector3 end = Normalize(to);
    if (start == Vector3::zero || end == Vector3::zero) return identity;
    const float cosine = Dot(start, end);
    // For opposite directions the cross product vanishes, and a half turn about any perpendicular
    // axis will do.
    if (cosine < -0.999999f) return AngleAxis(180, AnyPerpendicular(start));
    const Vector3 axis = Cross(start, end);
    // The axis has the length of the sine, and adding 1 to the cosine makes normalizing halve the
    // angle. At 90 degrees, lengths 1 and 1 become 0.707 and 0.707, the sine and cosine of 45.
    return Normalize(Quaternion{axis.x, axis.y, axis.z, 1 + cosine});
}

Vector3 Quaternion::EulerAngles() const {
    const double a = x, b = y, c = z, d = w;
    const double sineX = 2 * (a * d - b * c);
    const double sineZ = 2 * (a * b + c * d), cosineZ = d * d - a * a + b * b - c * c;  // both scaled by cos x
    // Never negative, so the pitch stays within 90 degrees of level; a downturn of -30 is returned
    // as 330.
    const double cosineX = std::hypot(sineZ, cosineZ);
    const float pitch = DegreesOf(std::atan2(sineX, cosineX));
    if (cosineX < 1e-5) {
        // Gimbal lock: y and z rotate about the same axis, so assign it all to y.
        return {pitch, DegreesOf(std::atan2(2 * (b * d - a * c), d * d + a * a - b * b - c * c)), 0};
    }
    const double sineY = 2 * (a * c + b * d), cosineY = d * d - a * a - b * b + c * c;
    return {pitch, DegreesOf(std::atan2(sineY, cosineY)), DegreesOf(std::atan2(sineZ, cosineZ))};
}

Vector3 operator*(const Quaternion& rotation, const Vector3& v) {
    const Vector3 axis{rotation.x, rotation.y, rotation.z};
    // A shorter form of multiplying by the rotation, the vector and the inverse. For 90 degrees
    // about z, (1, 0, 0) gives a `turn` of (0, 1.414, 0); the last two terms add (0, 1, 0) and
    // (-1, 0, 0), which leaves (0, 1, 0).
    const Vector3 turn = Cross(axis, v) * 2.0f;
    return v + turn * rotation.w + Cross(axis, turn);
}

Quaternion Normalize(const Quaternion& rotation) {
    const float length = std::sqrt(Dot(rotation, rotation));
    if (length < epsilon) return Quaternion::identity;
    return {rotation.x / length, rotation.y / length, rotation.z / length, rotation.w / length};
}

float Angle(const Quaternion& a, const Quaternion& b) {
    const Quaternion turn = Inverse(a) * b;
    // Atan2 stays accurate for tiny angles, unlike an arc cosine near 1. A quaternion and its
    // negative are the same rotation, so the sign of w is dropped and the result is at most 180.
    return 2 * radiansToDegrees * Atan2(Length(Vector3{turn.x, turn.y, turn.z}), std::abs(turn.w));
}

Quaternion Slerp(const Quaternion& from, const Quaternion& to, float part) {
    part = Clamp(part, 0.0f, 1.0f);
    const float cosine = Dot(from, to);
    // Negating one end when the cosine is negative takes the shorter way round.
    const float sign = cosine < 0 ? -1.0f : 1.0f;
    float fromPart = 1 - part;
    float toPart = part;
    // For closer rotations, linear interpolation is indistinguishable.
    if (std::abs(cosine) < 0.9995f) {
        // The angle is above 0 here, so the sine can be divided by. Halfway through 60 degrees,
        // both weights are 0.5 / 0.866 = 0.577.
        const float angle = Acos(std::abs(cosine));
        fromPart = Sin(fromPart * angle) / Sin(angle);
        toPart = Sin(toPart * angle) / Sin(angle);
    }
    toPart *= sign;
    // A linear blend cuts inside the unit sphere, so the length must be restored.
    return Normalize(Quaternion{from.x * fromPart + to.x * toPart, from.y * fromPart + to.y * toPart,
                                from.z * fromPart + to.z * toPart, from.w * fromPart + to.w * toPart});
}

}  // namespace rail::engine
