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

// Single-precision maths of the user interface and of scripts.
class MathUtil {
public:
    enum class EaseType {
        min,  // this and `max` only mark the ends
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

    static bool IsEqual(float a, float b);  // but for the smallest step a float can make near 0
    static bool IsZero(float f) { return IsEqual(f, 0); }
    static bool CanRect(engine::Vector2 p1, engine::Vector2 p2);  // whether they are corners of more than a line
    static engine::Rect GetRectByTwoPoint(engine::Vector2 p1, engine::Vector2 p2);
    static engine::Rect GetRectByCenter(float centerX, float centerY, float width, float height);

    // Of a widget, turned ones too: between its lower left and upper right corner.
    static engine::Rect GetRectInWorldSpace(const engine::RectTransform& rt);
    static engine::Vector3 GetCenterInWorldSpace(const engine::RectTransform& rt);

    // These move a small box, a tip or an arrow, next to another within a larger one. `padding` is in its own
    // units; it keeps its depth.

    // Outside of a corner that has room for it, trying the upper left one first. Changes its pivot.
    static void CalcAlignPos(const engine::RectTransform& outerBox, const engine::RectTransform& innerBox,
                             engine::RectTransform& moveBox, engine::Vector2 padding);
    // Beside the inner box, away from the nearest edge of the outer one.
    static void AlignCtrl(const engine::RectTransform& outerBox, const engine::RectTransform& innerBox,
                          engine::RectTransform& moveBox, engine::Vector2 padding, bool allowRotate);
    // At a corner of the square in the middle of the inner box, away from the nearest corner of the outer one.
    enum class CornerType { none, leftTop, rightTop, rightBottom, leftBottom };
    static CornerType AlignCtrlToCornerOfSquare(const engine::RectTransform& outerBox,
                                                const engine::RectTransform& innerBox, engine::RectTransform& moveBox,
                                                engine::Vector2 padding, bool allowRotate);
    static void CenterCtrl(const engine::RectTransform& targetBox, engine::RectTransform& moveBox,
                           engine::Vector2 offsetFromCenter);
    static void TestWorldCorners(engine::RectTransform& r);  // hangs a numbered object on each, to look at

    // The way from `start` to `end` at the time `value`, which goes from 0 to 1; most curves go on beyond.
    using EasingFunction = float (*)(float start, float end, float value);
    struct NamedCurve {
        std::string_view name;
        EasingFunction function;
    };
    static std::span<const NamedCurve> Curves();  // those between `min` and `max`, in that order
    static float Curve(EaseType easeType, float start, float end, float value);  // `end` for what is no curve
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
    static float clerp(float start, float end, float value);  // between angles, the short way round

    // One of the items, each as likely as its weight is heavy; an empty one when nothing weighs anything.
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
