#pragma once

#include "engine/math/vector.h"

namespace rail::engine {

// A rotation. `a * b` applies b first, then a. Angles are in degrees.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static const Quaternion identity;

    // Rotates about z, then x, then y.
    static Quaternion Euler(const Vector3& angles);
    static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
    static Quaternion AngleAxis(float angle, const Vector3& axis);
    // Looks along `forward`, with its up axis as close to `up` as possible. Identity for a zero direction.
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::up);
    static Quaternion FromToRotation(const Vector3& from, const Vector3& to);

    Vector3 EulerAngles() const;  // each in [0, 360)

    friend constexpr bool operator==(const Quaternion&, const Quaternion&) = default;
};

inline constexpr Quaternion Quaternion::identity{0, 0, 0, 1};

constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
Vector3 operator*(const Quaternion& rotation, const Vector3& v);

constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
constexpr Quaternion Inverse(const Quaternion& rotation) {  // assumes a unit quaternion
    return {-rotation.x, -rotation.y, -rotation.z, rotation.w};
}
Quaternion Normalize(const Quaternion& rotation);
float Angle(const Quaternion& a, const Quaternion& b);
Quaternion Slerp(const Quaternion& from, const Quaternion& to, float part);  // shortest path; `part` is 0 to 1

void AppendText(std::string& out, const Quaternion& rotation, std::string_view pattern);

}  // namespace rail::engine
