#include "engine/render/grading_curve.h"

namespace rail::engine {

GradingCurve GradingCurve::Identity() {
    return {AnimationCurve({{.time = 0, .value = 0, .inTangent = 1, .outTangent = 1},
                            {.time = 1, .value = 1, .inTangent = 1, .outTangent = 1}}),
            0, false};
}

void GradingCurve::Cache(std::int64_t frame) {
    if (_frame == frame) return;
    _frame = frame;
    AnimationCurve read = curve;
    if (loop && !read.Keys().empty()) {
        // Repeat the keys one period before and after, so that the curve is smooth across its ends.
        const auto keys = read.Keys();
        for (AnimationCurve::Key key : keys) {
            key.time -= 1;
            read.AddKey(key);
            key.time += 2;
            read.AddKey(key);
        }
    }
    for (int i = 0; i < valueCount; ++i) {
        const float place = static_cast<float>(i) / (valueCount - 1);
        _values[static_cast<std::size_t>(i)] = read.Keys().empty() ? zeroValue : read.Evaluate(place);
    }
}

}  // namespace rail::engine
