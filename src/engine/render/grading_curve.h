#pragma once

#include <array>
#include <cstdint>

#include "base/object/object.h"
#include "engine/math/curve.h"

namespace rail::engine {

// A colour grading curve, sampled into 128 values that shaders receive as a texture.
class GradingCurve final : public Object {
public:
    static constexpr int valueCount = 128;

    GradingCurve() = default;
    GradingCurve(AnimationCurve given, float givenZeroValue, bool isLoop)
        : curve(std::move(given)), zeroValue(givenZeroValue), loop(isLoop) {}
    static GradingCurve Identity();  // a straight line from 0 to 1

    // Resamples the curve, at most once per frame number.
    void Cache(std::int64_t frame);
    float CachedValue(int index) const { return _values.at(static_cast<std::size_t>(index)); }

    AnimationCurve curve;
    float zeroValue = 0;  // the value if there are no keys
    bool loop = false;

private:
    std::array<float, valueCount> _values{};
    std::int64_t _frame = -1;
};

}  // namespace rail::engine
