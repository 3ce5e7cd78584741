#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/math/rect.h"
#include "engine/math/vector.h"
#include "script/containers/tuples.h"

namespace rail {

namespace engine {
class RectTransform;
}  // namespace engine

// Single-precision math for the UI and scripts.
class MathUtil {
public:
    enum class EaseType {
        min,  // `min` and `max` are only range markers
        easeInQuad,
        easeOutQuad,
        easeInOutQuad,
        easeInCubic,
        easeOutCubic,
        easeInOutCubic,
        easeInQuart,
        easeOutQuart,
        easeInOutQuart,
        easeInQuint,
        easeOutQuint,
        easeInOutQuint,
        easeInSine,
        easeOutSine,
        easeInOutSine,
        easeInExpo,
        easeOutExpo,
        easeInOutExpo,
        easeInCirc,
        easeOutCirc,
        easeInOutCirc,
        linear,
        spring,
        easeInBounce,
        easeOutBounce,
        easeInOutBounce,
        easeInBack,
        easeOutBack,
        easeInOutBack,
        easeInElastic,
        easeOutElastic,
        easeInOutElastic,
        max,
    };

    static bool IsEqual(float a, float b);  // the tolerance is the smallest positive float
    static bool IsZero(float f) { return IsEqual(f, 0); }
    static bool CanRect(engine::Vector2 p1, engine::Vector2 p2);  // true if the two corners span a non-zero area
    static engine::Rect GetRectByTwoPoint(engine::Vector2 p1, engine::Vector2 p2);
    static engine::Rect GetRectByCenter(float centerX, float centerY, float width, float height);

    // The rectangle between a widget's lower left and upper right corners, even if it is rotated.
    static engine::Rect GetRectInWorldSpace(const engine::RectTransform& rt);
    static engine::Vector3 GetCenterInWorldSpace(const engine::RectTransform& rt);

    // These place a small box (a tooltip or arrow) next to an inner box, within an outer one. `padding` is in the moved
    // box's units. Its z stays unchanged.

    // Places it outside the first corner that has room, starting at the upper left. Changes its pivot.
    static void CalcAlignPos(const engine::RectTransform& outerBox, const engine::RectTransform& innerBox,
                             engine::RectTransform& moveBox, engine::Vector2 padding);
    // Beside the inner box, away from the nearest edge of the outer one.
    static void AlignCtrl(const engine::RectTransform& outerBox, const engine::RectTransform& innerBox,
                          engine::RectTransform& moveBox, engine::Vector2 padding, bool allowRotate);
    // At a corner of the inner box's central square, away from the nearest corner of the outer box.
    enum class CornerType { none, leftTop, rightTop, rightBottom, leftBottom };
    static CornerType AlignCtrlToCornerOfSquare(const engine::RectTransform& outerBox,
                                                const engine::RectTransform& innerBox, engine::RectTransform& moveBox,
                                                engine::Vector2 padding, bool allowRotate);
    static void CenterCtrl(const engine::RectTransform& targetBox, engine::RectTransform& moveBox,
                           engine::Vector2 offsetFromCenter);
    static void TestWorldCorners(engine::RectTransform& r);  // debug aid: attaches a numbered object to each corner

    // Interpolates from `start` to `end` as `value` goes from 0 to 1. Most curves extrapolate outside that range.
    using EasingFunction = float (*)(float start, float end, float value);
    struct NamedCurve {
        std::string_view name;
        EasingFunction function;
    };
    static std::span<const NamedCurve> Curves();  // in `EaseType` order, between `min` and `max`
    static float Curve(EaseType easeType, float start, float end, float value);  // returns `end` for an invalid type
    static float easeInQuad(float start, float end, float value);
    static float easeOutQuad(float start, float end, float value);
    static float easeInOutQuad(float start, float end, float value);
    static float easeInCubic(float start, float end, float value);
    static float easeOutCubic(float start, float end, float value);
    static float easeInOutCubic(float start, float end, float value);
    static float easeInQuart(float start, float end, float value);
    static float easeOutQuart(float start, float end, float value);
    static float easeInOutQuart(float start, float end, float value);
    static float easeInQuint(float start, float end, float value);
    static float easeOutQuint(float start, float end, float value);
    static float easeInOutQuint(float start, float end, float value);
    static float easeInSine(float start, float end, float value);
    static float easeOutSine(float start, float end, float value);
    static float easeInOutSine(float start, float end, float value);
    static float easeInExpo(float start, float end, float value);
    static float easeOutExpo(float start, float end, float value);
    static float easeInOutExpo(float start, float end, float value);
    static float easeInCirc(float start, float end, float value);
    static float easeOutCirc(float start, float end, float value);
    static float easeInOutCirc(float start, float end, float value);
    static float linear(float start, float end, float value);
    static float spring(float start, float end, float value);
    static float easeInBounce(float start, float end, float value);
    static float easeOutBounce(float start, float end, float value);
    static float easeInOutBounce(float start, float end, float value);
    static float easeInBack(float start, float end, float value);
    static float easeOutBack(float start, float end, float value);
    static float easeInOutBack(float start, float end, float value);
    static float easeInElastic(float start, float end, float value);
    static float easeOutElastic(float start, float end, float value);
    static float easeInOutElastic(float start, float end, float value);
    static float clerp(float start, float end, float value);  // interpolates angles the short way round

    // Picks an item with probability proportional to its weight. Returns a default value if all weights are 0.
    template <class T>
    static T GetRandomByWeight(std::span<const vj::Pair<T, std::int32_t>> ary) {
        std::vector<std::int32_t> weights;
        weights.reserve(ary.size());
        for (const auto& item : ary) weights.push_back(item.v);
        const std::size_t picked = PickByWeight(weights);
        return picked < ary.size() ? ary[picked].k : T{};
    }

private:
    static std::size_t PickByWeight(std::span<const std::int32_t> weights);
};

}  // namespace rail
