#include "engine/render/post_profile.h"

#include <algorithm>

namespace rail::engine {

namespace {

// The LMS cone response to this chromaticity at unit luminance.
Vector3 ChromaticityToLms(float x, float y) {
    const Vector3 light{x / y, 1, (1 - x - y) / y};
    return {0.7328f * light.x + 0.4296f * light.y - 0.1624f * light.z,
            -0.7036f * light.x + 1.6975f * light.y + 0.0061f * light.z,
            0.0030f * light.x + 0.0136f * light.y + 0.9834f * light.z};
}

// The daylight locus: chromaticity y for a given x.
float DaylightY(float x) { return 2.87f * x - 3 * x * x - 0.275f; }

// The wheel's colour with its luminance removed and the offset w added.
Vector3 Shift(const Vector4& wheel) {
    const float brightness = 0.2126f * wheel.x + 0.7152f * wheel.y + 0.0722f * wheel.z;
    return Vector3{wheel.x - brightness + wheel.w, wheel.y - brightness + wheel.w, wheel.z - brightness + wheel.w};
}

}  // namespace

Vector3 WhiteBalance(float temperature, float tint) {
    constexpr float whiteX = 0.31271f, whiteY = 0.32902f;
    // A warmer image means correcting for colder light, and vice versa. The cold range is wider.
    const float x = whiteX - temperature * (temperature < 0 ? 0.0015f : 0.0008f);
    const float y = whiteY + DaylightY(x) - DaylightY(whiteX) + tint * 0.0008f;
    const Vector3 white = ChromaticityToLms(whiteX, whiteY), light = ChromaticityToLms(x, y);
    return {white.x / light.x, white.y / light.y, white.z / light.z};
}

Vector3 GradingLift(const Vector4& wheel) { return Shift(wheel); }

Vector3 GradingInverseGamma(const Vector4& wheel) {
    const Vector3 gamma = Shift(wheel) + Vector3::one;
    constexpr float least = 0.01f;
    return {1 / std::max(gamma.x, least), 1 / std::max(gamma.y, least), 1 / std::max(gamma.z, least)};
}

Vector3 GradingGain(const Vector4& wheel) {
    const Vector3 gain = Shift(wheel) + Vector3::one;
    return {std::max(gain.x, 0.0f), std::max(gain.y, 0.0f), std::max(gain.z, 0.0f)};
}

}  // namespace rail::engine
