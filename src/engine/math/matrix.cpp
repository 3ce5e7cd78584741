/*
 * Builds, multiplies and inverts transforms for column vectors. The matrices are written out row
 * by row, so a translation sits in the last column. Vectors are extended with a fourth component
 * before the product: 1 for points, which lets that column act, and 0 for directions, which
 * cancels it.
 */
#include "engine/math/matrix.h"

namespace rail::engine {

Matrix4x4 Matrix4x4::Translate(const Vector3& offset) {
    return {{{1, 0, 0, offset.x}, {0, 1, 0, offset.y}, {0, 0, 1, offset.z}, {0, 0, 0, 1}}};
}

Matrix4x4 Matrix4x4::Rotate(const Quaternion& rotation) { return Place(Vector3::zero, rotation, Vector3::one); }

Matrix4x4 Matrix4x4::Scale(const Vector3& scale) {
    return {{{scale.x, 0, 0, 0}, {0, scale.y, 0, 0}, {0, 0, scale.z, 0}, {0, 0, 0, 1}}};
}

// Gives the same as Translate * Rotate * Scale without the two products: scale acts first, then
// rotation, then the offset. The columns are the images of the three axes, each stretched by its
// own factor.
Matrix4x4 Matrix4x4::Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    const Vector3 x = rotation * Vector3::right * scale.x;
    const Vector3 y = rotation * Vector3::up * scale.y;
    const Vector3 z = rotation * Vector3::forward * scale.z;
    return {{{x.x, y.x, z.x, position.x}, {x.y, y.y, z.y, position.y}, {x.z, y.z, z.z, position.z}, {0, 0, 0, 1}}};
}

Matrix4x4 Matrix4x4::Perspective(float verticalDegrees, float aspect, float near, float far) {
    // The cotangent of half the angle. For 90 degrees it is 1, so a point 5 up and 5 ahead lands
    // on the top edge, at y = 1.
    const float height = 1 / Tan(verticalDegrees * (degreesToRadians * 0.5f));
    const float depth = near - far;
    // The last row copies -z into w, so the divide shrinks distant things. With near 1 and far 3
    // the third row holds -2 and -3: z = -1 gives (2 - 3) / 1 = -1, and z = -3 gives (6 - 3) / 3 =
    // 1. `near` must not be 0, or every depth becomes 1.
    return {{{height / aspect, 0, 0, 0},
             {0, height, 0, 0},
             {0, 0, (far + near) / depth, 2 * far * near / depth},
             {0, 0, -1, 0}}};
}

Matrix4x4 Matrix4x4::Orthographic(float left, float right, float bottom, float top, float near, float far) {
    const float width = right - left;
    const float height = top - bottom;
    const float depth = far - near;
    // Opposite sides must differ. The last column centres the volume: from 0 to 10 the scale is
    // 0.2 and the offset -1, so 0 maps to -1 and 10 to 1.
    return {{{2 / width, 0, 0, -(right + left) / width},
             {0, 2 / height, 0, -(top + bottom) / height},
             {0, 0, -2 / depth, -(far + near) / depth},
             {0, 0, 0, 1}}};
}

Vector3 Matrix4x4::MultiplyPoint(const Vector3& point) const {
    const Vector4 result = *this * Vector4{point.x, point.y, point.z, 1};
    const Vector3 place{result.x, result.y, result.z};
    // Without a projection w stays 1 and the divide is skipped. Points with w = 0 have no finite
    // place.
    return result.w == 1 ? place : place / result.w;
}

Vector3 Matrix4x4::MultiplyVector(const Vector3& vector) const {
    const Vector4 result = *this * Vector4{vector.x, vector.y, vector.z, 0};
    return {result.x, result.y, result.z};
}

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) {
    Matrix4x4 result;
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            result.m[row][column] = a.m[row][0] * b.m[0][column] + a.m[row][1] * b.m[1][column] +
                                    a.m[row][2] * b.m[2][column] + a.m[row][3] * b.m[3][column];
        }
    }
    return result;
}

Vector4 operator*(const Matrix4x4& matrix, const Vector4& v) {
    const auto row = [&](int i) {
        const float* m = matrix.m[i];
        return m[0] * v.x + m[1] * v.y + m[2] * v.z + m[3] * v.w;
    };
    return {row(0), row(1), row(2), row(3)};
}

Matrix4x4 Inverse(const Matrix4x4& matrix) {
    const auto& m = matrix.m;
    // The 2×2 minors of the upper and lower two rows, from which all cofactors are built. Computed in double, so that
    // transforms round-trip accurately.
    const auto pair = [&m](int row, int a, int b) {
        // `row` is the upper of two adjacent rows, so it is 0 or 2.
        return static_cast<double>(m[row][a]) * m[row + 1][b] - static_cast<double>(m[row][b]) * m[row + 1][a];
    };
    const double s0 = pair(0, 0, 1), s1 = pair(0, 0, 2), s2 = pair(0, 0, 3);
    const double s3 = pair(0, 1, 2), s4 = pair(0, 1, 3), s5 = pair(0, 2, 3);
    const double c0 = pair(2, 0, 1), c1 = pair(2, 0, 2), c2 = pair(2, 0, 3);
    const double c3 = pair(2, 1, 2), c4 = pair(2, 1, 3), c5 = pair(2, 2, 3);

    // Each upper minor is paired with the lower minor of the other two columns, such as s0
    // (columns 0 and 1) with c5 (2 and 3).
    const double determinant = s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0;
    // Compared exactly, without a tolerance, because small scales are still invertible: a uniform
    // scale of 0.001 has a determinant of only about 1e-9.
    if (determinant == 0) return {};
    const auto cell = [determinant](double value) { return static_cast<float>(value / determinant); };
    // Each cell is the cofactor of the mirrored cell, with row and column swapped, divided by the
    // determinant.
    return {{{cell(m[1][1] * c5 - m[1][2] * c4 + m[1][3] * c3), cell(-m[0][1] * c5 + m[0][2] * c4 - m[0][3] * c3),
              cell(m[3][1] * s5 - m[3][2] * s4 + m[3][3] * s3), cell(-m[2][1] * s5 + m[2][2] * s4 - m[2][3] * s3)},
             {cell(-m[1][0] * c5 + m[1][2] * c2 - m[1][3] * c1), cell(m[0][0] * c5 - m[0][2] * c2 + m[0][3] * c1),
              cell(-m[3][0] * s5 + m[3][2] * s2 - m[3][3] * s1), cell(m[2][0] * s5 - m[2][2] * s2 + m[2][3] * s1)},
             {cell(m[1][0] * c4 - m[1][1] * c2 + m[1][3] * c0), cell(-m[0][0] * c4 + m[0][1] * c2 - m[0][3] * c0),
              cell(m[3][0] * s4 - m[3][1] * s2 + m[3][3] * s0), cell(-m[2][0] * s4 + m[2][1] * s2 - m[2][3] * s0)},
             {cell(-m[1][0] * c3 + m[1][1] * c1 - m[1][2] * c0), cell(m[0][0] * c3 - m[0][1] * c1 + m[0][2] * c0),
              cell(-m[3][0] * s3 + m[3][1] * s1 - m[3][2] * s0), cell(m[2][0] * s3 - m[2][1] * s1 + m[2][2] * s0)}}};
}

}  // namespace rail::engine
