#pragma once

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"

namespace rail::engine {

// For column vectors: `a * b` applies b first, then a. A default one is zero.
struct Matrix4x4 {
    float m[4][4] = {};  // [row][column]

    static const Matrix4x4 identity;

    static Matrix4x4 Translate(const Vector3& offset);
    static Matrix4x4 Rotate(const Quaternion& rotation);
    static Matrix4x4 Scale(const Vector3& scale);
    static Matrix4x4 Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);

    // Cameras look along negative z; what they see comes out from -1 to 1 on each axis, near first.
    static Matrix4x4 Perspective(float verticalDegrees, float aspect, float near, float far);
    static Matrix4x4 Orthographic(float left, float right, float bottom, float top, float near, float far);

    Vector3 MultiplyPoint(const Vector3& point) const;    // divides by the last component, as projections need
    Vector3 MultiplyVector(const Vector3& vector) const;  // a direction: nothing moves it

    friend constexpr bool operator==(const Matrix4x4&, const Matrix4x4&) = default;
};

inline constexpr Matrix4x4 Matrix4x4::identity{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);
Vector4 operator*(const Matrix4x4& matrix, const Vector4& v);
// Zero when there is none, as for an object scaled to nothing.
Matrix4x4 Inverse(const Matrix4x4& matrix);

}  // namespace rail::engine
