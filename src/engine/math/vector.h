/*
 * Float vectors of two, three and four components with shared arithmetic. Each struct supplies its
 * compound assignments, and each has its own Dot overload. The templates further down build the
 * binary operators, lengths, interpolation and angles on these, for the types that AnyVector
 * admits. A change to a member operator or to Dot therefore reaches all the functions derived from
 * it.
 */
#pragma once

#include <cmath>
#include <concepts>
#include <string>
#include <string_view>

#include "engine/math/scalar.h"

namespace rail::engine {

struct Vector2 {
    float x = 0, y = 0;

    // Only declared here, because the type is still incomplete inside its own definition. The
    // constexpr definitions follow the structs.
    static const Vector2 zero, one, right, up;

    // The new value is built in full before it is assigned, so `v += v` and `v *= v` read the old
    // components throughout.
    constexpr Vector2& operator+=(const Vector2& other) { return *this = {x + other.x, y + other.y}; }
    constexpr Vector2& operator-=(const Vector2& other) { return *this = {x - other.x, y - other.y}; }
    constexpr Vector2& operator*=(const Vector2& other) { return *this = {x * other.x, y * other.y}; }
    constexpr Vector2& operator*=(float factor) { return *this = {x * factor, y * factor}; }
    // A zero divisor isn't caught: it gives infinities, or NaN for components that are zero
    // themselves.
    constexpr Vector2& operator/=(float divisor) { return *this = {x / divisor, y / divisor}; }
    // Exact, without a tolerance: a vector with a NaN component differs even from itself. Use
    // Approximately for computed values.
    friend constexpr bool operator==(const Vector2&, const Vector2&) = default;
};

// x points right, y up and z forward.
struct Vector3 {
    float x = 0, y = 0, z = 0;

    static const Vector3 zero, one, right, up, forward;

    constexpr Vector3& operator+=(const Vector3& other) { return *this = {x + other.x, y + other.y, z + other.z}; }
    constexpr Vector3& operator-=(const Vector3& other) { return *this = {x - other.x, y - other.y, z - other.z}; }
    constexpr Vector3& operator*=(const Vector3& other) { return *this = {x * other.x, y * other.y, z * other.z}; }
    constexpr Vector3& operator*=(float factor) { return *this = {x * factor, y * factor, z * factor}; }
    constexpr Vector3& operator/=(float divisor) { return *this = {x / divisor, y / divisor, z / divisor}; }
    friend constexpr bool operator==(const Vector3&, const Vector3&) = default;
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    static const Vector4 zero, one;

    constexpr Vector4& operator+=(const Vector4& other) {
        return *this = {x + other.x, y + other.y, z + other.z, w + other.w};
    }
    constexpr Vector4& operator-=(const Vector4& other) {
        return *this = {x - other.x, y - other.y, z - other.z, w - other.w};
    }
    constexpr Vector4& operator*=(const Vector4& other) {
        return *this = {x * other.x, y * other.y, z * other.z, w * other.w};
    }
    constexpr Vector4& operator*=(float factor) { return *this = {x * factor, y * factor, z * factor, w * factor}; }
    constexpr Vector4& operator/=(float divisor) {
        return *this = {x / divisor, y / divisor, z / divisor, w / divisor};
    }
    friend constexpr bool operator==(const Vector4&, const Vector4&) = default;
};

// Inline, so that all files including this header share one definition of each constant.
inline constexpr Vector2 Vector2::zero{0, 0}, Vector2::one{1, 1}, Vector2::right{1, 0}, Vector2::up{0, 1};
inline constexpr Vector3 Vector3::zero{0, 0, 0}, Vector3::one{1, 1, 1};
inline constexpr Vector3 Vector3::right{1, 0, 0}, Vector3::up{0, 1, 0}, Vector3::forward{0, 0, 1};
inline constexpr Vector4 Vector4::zero{0, 0, 0, 0}, Vector4::one{1, 1, 1, 1};

constexpr Vector2 ToVector2(const Vector3& v) { return {v.x, v.y}; }
constexpr Vector3 ToVector3(const Vector2& v, float z = 0) { return {v.x, v.y, z}; }

constexpr float Dot(const Vector2& a, const Vector2& b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr float Dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

// Cross(right, up) is forward, and swapping the operands flips the sign. Parallel or zero inputs
// give zero, which RotateTowards uses to detect opposite directions.
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Operations common to all three vector types.
template <class V>
concept AnyVector = std::same_as<V, Vector2> || std::same_as<V, Vector3> || std::same_as<V, Vector4>;

// The left operand is taken by value and doubles as the result, so the caller's vector stays
// unchanged. The other binary operators work the same way.
template <AnyVector V>
constexpr V operator+(V a, const V& b) {
    return a += b;
}
template <AnyVector V>
constexpr V operator-(V a, const V& b) {
    return a -= b;
}
// Multiplies component by component: (1, 2, 3) * (2, 2, 2) is (2, 4, 6). Use Dot for the scalar
// product.
template <AnyVector V>
constexpr V operator*(V a, const V& b) {
    return a *= b;
}
template <AnyVector V>
constexpr V operator*(V v, float factor) {
    return v *= factor;
}
template <AnyVector V>
constexpr V operator*(float factor, V v) {
    return v *= factor;
}
template <AnyVector V>
constexpr V operator/(V v, float divisor) {
    return v /= divisor;
}
// Zero components become -0, which still compares equal to 0.
template <AnyVector V>
constexpr V operator-(V v) {
    return v *= -1.0f;
}

// Avoids the square root, which is enough for comparing lengths. Compare it with a squared limit.
template <AnyVector V>
constexpr float SquaredLength(const V& v) {
    return Dot(v, v);
}
// The squares overflow to infinity once a component passes about 1.8e19, although the length
// itself would still fit a float.
template <AnyVector V>
float Length(const V& v) {
    return std::sqrt(Dot(v, v));
}
template <AnyVector V>
float Distance(const V& a, const V& b) {
    return Length(a - b);
}

// Returns zero for a vector too short to normalize.
template <AnyVector V>
V Normalize(const V& v) {
    // The limit avoids dividing by a length that is zero or mostly rounding error. Callers can
    // detect this case by comparing the result with zero, as RotateTowards does.
    const float length = Length(v);
    return length > 1e-5f ? v / length : V{};
}

// A part outside 0 to 1 extrapolates: from 0 to 10, a part of 1.5 gives 15 in each component.
template <AnyVector V>
constexpr V LerpUnclamped(const V& from, const V& to, float part) {
    return from + (to - from) * part;
}
template <AnyVector V>
constexpr V Lerp(const V& from, const V& to, float part) {
    return LerpUnclamped(from, to, Clamp(part, 0.0f, 1.0f));
}

// The tolerance is absolute, unlike the scalar version's: the difference must be shorter than
// 1e-5. Near 1000, neighbouring floats are already about 6e-5 apart, so there only equal
// components pass.
template <AnyVector V>
constexpr bool Approximately(const V& a, const V& b) {
    return SquaredLength(a - b) < 1e-10f;
}

// In degrees, 0 to 180. Returns 0 if either vector is zero.
template <AnyVector V>
float Angle(const V& from, const V& to) {
    const float lengths = std::sqrt(SquaredLength(from) * SquaredLength(to));
    // Dividing by the lengths means that the inputs needn't be normalized: (2, 0) and (0, 3) give
    // 0 / 6, so 90 degrees. Rounding can push the quotient slightly past 1, where the arc cosine
    // is NaN, hence the clamp.
    return lengths < 1e-15f ? 0.0f : Acos(Clamp(Dot(from, to) / lengths, -1.0f, 1.0f)) * radiansToDegrees;
}

// Positive counter-clockwise.
float SignedAngle(const Vector2& from, const Vector2& to);
// Positive if the shortest rotation is positive about `axis`, in the sense of `Quaternion::AngleAxis`.
float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis);

// Rotates by at most `maxRadians` and changes the length by at most `maxLengthChange`.
Vector3 RotateTowards(const Vector3& from, const Vector3& to, float maxRadians, float maxLengthChange);

// Writes "(1.00, 0.50, -2.00)". The pattern applies to each component.
void AppendText(std::string& out, const Vector2& v, std::string_view pattern);
void AppendText(std::string& out, const Vector3& v, std::string_view pattern);
void AppendText(std::string& out, const Vector4& v, std::string_view pattern);

}  // namespace rail::engine
