#pragma once

#include <array>
#include <cstdint>

#include "base/object/object.h"
#include "engine/math/curve.h"

namespace rail::engine {

// A curve that shifts colours: read as a row of 128 values, which shaders get as a texture.
class GradingCurve final : public Object {
public:
    static constexpr int valueCount = 128;

    GradingCurve() = default;
    GradingCurve(AnimationCurve given, float givenZeroValue, bool isLoop)
        : curve(std::move(given)), zeroValue(givenZeroValue), loop(isLoop) {}
    static GradingCurve Identity();  // from 0 to 1 in a straight line

    // Reads the curve anew, once for each frame number however often it is asked.
    void Cache(std::int64_t frame);
    float CachedValue(int index) const { return _values.at(static_cast<std::size_t>(index)); }

    AnimationCurve curve;
    float zeroValue = 0;  // everywhere when there are no keys
    bool loop = false;

private:
    std::array<float, valueCount> _values{};
    std::int64_t _frame = -1;
};

}  // namespace rail::engine
