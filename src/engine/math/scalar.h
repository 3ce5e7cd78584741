#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

// Single-precision math whose results don't depend on compiler or optimization: every step rounds to float, and
// functions that C libraries round differently are computed in double.
namespace rail::engine {

inline constexpr float epsilon = std::numeric_limits<float>::denorm_min();  // the smallest positive float
inline constexpr float pi = 3.1415927f;
inline constexpr float degreesToRadians = 0.017453292f;
inline constexpr float radiansToDegrees = 57.29578f;

inline float Sin(float radians) { return static_cast<float>(std::sin(static_cast<double>(radians))); }
inline float Cos(float radians) { return static_cast<float>(std::cos(static_cast<double>(radians))); }
inline float Tan(float radians) { return static_cast<float>(std::tan(static_cast<double>(radians))); }
inline float Acos(float value) { return static_cast<float>(std::acos(static_cast<double>(value))); }
inline float Atan2(float y, float x) {
    return static_cast<float>(std::atan2(static_cast<double>(y), static_cast<double>(x)));
}
inline float Pow(float base, float exponent) {
    return static_cast<float>(std::pow(static_cast<double>(base), static_cast<double>(exponent)));
}

// Compares with a relative tolerance, so almost nothing is approximately 0.
inline bool Approximately(float a, float b) {
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), epsilon * 8);
}

constexpr float Clamp(float value, float low, float high) { return value < low ? low : value > high ? high : value; }
constexpr int Clamp(int value, int low, int high) { return value < low ? low : value > high ? high : value; }

constexpr float LerpUnclamped(float from, float to, float part) { return from + (to - from) * part; }
constexpr float Lerp(float from, float to, float part) { return LerpUnclamped(from, to, Clamp(part, 0.0f, 1.0f)); }

// A non-negative modulo: with length 360, both 370 and -350 give 10.
inline float Repeat(float value, float length) {
    return Clamp(value - std::floor(value / length) * length, 0.0f, length);
}

// The shortest rotation between two angles, in (-180, 180] degrees.
inline float DeltaAngle(float from, float to) {
    const float delta = Repeat(to - from, 360.0f);
    return delta > 180.0f ? delta - 360.0f : delta;
}

// Converts a colour channel from gamma space to linear.
float GammaToLinear(float value);

}  // namespace rail::engine
