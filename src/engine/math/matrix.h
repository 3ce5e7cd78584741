#pragma once

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"

namespace rail::engine {

// For column vectors: `a * b` applies b first, then a. The default is the zero matrix.
struct Matrix4x4 {
    float m[4][4] = {};  // [row][column]

    static const Matrix4x4 identity;

    static Matrix4x4 Translate(const Vector3& offset);
    static Matrix4x4 Rotate(const Quaternion& rotation);
    static Matrix4x4 Scale(const Vector3& scale);
    static Matrix4x4 Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);

    // The camera looks along negative z. The view volume maps to [-1, 1] on each axis, with the near plane at -1.
    static Matrix4x4 Perspective(float verticalDegrees, float aspect, float near, float far);
    static Matrix4x4 Orthographic(float left, float right, float bottom, float top, float near, float far);

    Vector3 MultiplyPoint(const Vector3& point) const;    // includes the perspective divide
    Vector3 MultiplyVector(const Vector3& vector) const;  // ignores translation

    friend constexpr bool operator==(const Matrix4x4&, const Matrix4x4&) = default;
};

inline constexpr Matrix4x4 Matrix4x4::identity{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);
Vector4 operator*(const Matrix4x4& matrix, const Vector4& v);
// Returns the zero matrix if `matrix` is singular.
Matrix4x4 Inverse(const Matrix4x4& matrix);

}  // namespace rail::engine
