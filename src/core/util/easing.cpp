/*
 * Turns a progress value, normally 0 to 1, into a number on the way between two ends, with a
 * choice of shapes. `Curve` uses the enum value to pick a function from a constant table, and
 * `Curves` lends the same table with its names, so the order of the rows ties enum, name and
 * function together. The curves keep no state. The two-part shapes built from powers double the
 * progress first, and each part then covers half of the way.
 */
#include <cmath>
#include <iterator>
#include <string>

#include "core/util/math_util.h"
#include "engine/log/log.h"
#include "engine/math/scalar.h"

namespace rail {

using engine::Clamp;
using engine::Cos;
using engine::pi;
using engine::Pow;
using engine::Sin;

namespace {

constexpr float backShoot = 1.70158f;  // gives a 10% overshoot
// The two-part curve applies its dip to half of the way, so it needs a larger constant: about
// 2.595 dips by 20% of a half, which is again 10% of the whole.
constexpr float backShootTwice = backShoot * 1.525f;
constexpr float elasticPeriod = 0.3f;

// One full swing takes 0.3 of progress. The shift by a quarter swing makes the sine -1 at 0, which
// the elastic curves need to meet an end or the middle there.
constexpr float ElasticAngle(float value) { return (value - elasticPeriod / 4) * (2 * pi) / elasticPeriod; }

// In the order of `EaseType`.
constexpr MathUtil::NamedCurve curves[] = {
    {.name = "easeInQuad", .function = MathUtil::easeInQuad},
    {.name = "easeOutQuad", .function = MathUtil::easeOutQuad},
    {.name = "easeInOutQuad", .function = MathUtil::easeInOutQuad},
    {.name = "easeInCubic", .function = MathUtil::easeInCubic},
    {.name = "easeOutCubic", .function = MathUtil::easeOutCubic},
    {.name = "easeInOutCubic", .function = MathUtil::easeInOutCubic},
    {.name = "easeInQuart", .function = MathUtil::easeInQuart},
    {.name = "easeOutQuart", .function = MathUtil::easeOutQuart},
    {.name = "easeInOutQuart", .function = MathUtil::easeInOutQuart},
    {.name = "easeInQuint", .function = MathUtil::easeInQuint},
    {.name = "easeOutQuint", .function = MathUtil::easeOutQuint},
    {.name = "easeInOutQuint", .function = MathUtil::easeInOutQuint},
    {.name = "easeInSine", .function = MathUtil::easeInSine},
    {.name = "easeOutSine", .function = MathUtil::easeOutSine},
    {.name = "easeInOutSine", .function = MathUtil::easeInOutSine},
    {.name = "easeInExpo", .function = MathUtil::easeInExpo},
    {.name = "easeOutExpo", .function = MathUtil::easeOutExpo},
    {.name = "easeInOutExpo", .function = MathUtil::easeInOutExpo},
    {.name = "easeInCirc", .function = MathUtil::easeInCirc},
    {.name = "easeOutCirc", .function = MathUtil::easeOutCirc},
    {.name = "easeInOutCirc", .function = MathUtil::easeInOutCirc},
    {.name = "linear", .function = MathUtil::linear},
    {.name = "spring", .function = MathUtil::spring},
    {.name = "easeInBounce", .function = MathUtil::easeInBounce},
    {.name = "easeOutBounce", .function = MathUtil::easeOutBounce},
    {.name = "easeInOutBounce", .function = MathUtil::easeInOutBounce},
    {.name = "easeInBack", .function = MathUtil::easeInBack},
    {.name = "easeOutBack", .function = MathUtil::easeOutBack},
    {.name = "easeInOutBack", .function = MathUtil::easeInOutBack},
    {.name = "easeInElastic", .function = MathUtil::easeInElastic},
    {.name = "easeOutElastic", .function = MathUtil::easeOutElastic},
    {.name = "easeInOutElastic", .function = MathUtil::easeInOutElastic},
};
// With 32 rows `max` has to be 33, so a new enum value without a row stops the build. Only the
// count is checked: two swapped rows would still compile.
static_assert(std::size(curves) + 1 == static_cast<std::size_t>(MathUtil::EaseType::max));

}  // namespace

std::span<const MathUtil::NamedCurve> MathUtil::Curves() { return curves; }

float MathUtil::Curve(EaseType easeType, float start, float end, float value) {
    if (easeType > EaseType::min && easeType < EaseType::max) {
        // Row 0 belongs to the enum value 1, since `min` has no row.
        return curves[static_cast<std::size_t>(easeType) - 1].function(start, end, value);
    }
    const std::string name = easeType == EaseType::min   ? "min"
                             : easeType == EaseType::max ? "max"
                                                         : std::to_string(static_cast<int>(easeType));
    // An unknown type is logged and answered with the end value, whatever the progress.
    engine::Log::Error("未知的类型:" + name);
    return end;
}

float MathUtil::easeInQuad(float start, float end, float value) { return (end - start) * value * value + start; }

float MathUtil::easeOutQuad(float start, float end, float value) {
    return -(end - start) * value * (value - 2) + start;
}

float MathUtil::easeInOutQuad(float start, float end, float value) {
    const float half = (end - start) / 2;
    const float u = value * 2;
    // The second part is the parabola turned over. At progress 0.75 `u` is 1.5 and the bracket is
    // 0.5 * -1.5 - 1 = -1.75, which gives 0.875 of the way.
    return u < 1 ? half * u * u + start : -half * ((u - 1) * (u - 3) - 1) + start;
}

float MathUtil::easeInCubic(float start, float end, float value) {
    return (end - start) * value * value * value + start;
}

float MathUtil::easeOutCubic(float start, float end, float value) {
    // Runs from -1 to 0, so its cube plus 1 climbs from 0 to 1 and flattens towards the end.
    const float w = value - 1;
    return (end - start) * (w * w * w + 1) + start;
}

float MathUtil::easeInOutCubic(float start, float end, float value) {
    const float half = (end - start) / 2;
    const float u = value * 2;
    const float w = u - 2;
    // The parts join at `u` = 1, where `w` is -1 and both give exactly one half.
    return u < 1 ? half * u * u * u + start : half * (w * w * w + 2) + start;
}

float MathUtil::easeInQuart(float start, float end, float value) {
    return (end - start) * value * value * value * value + start;
}

float MathUtil::easeOutQuart(float start, float end, float value) {
    const float w = value - 1;
    // An even power drops the sign of `w`, so the result has to be negated; the odd powers of the
    // cubic and quintic curves need no such step.
    return -(end - start) * (w * w * w * w - 1) + start;
}

float MathUtil::easeInOutQuart(float start, float end, float value) {
    const float half = (end - start) / 2;
    const float u = value * 2;
    const float w = u - 2;
    return u < 1 ? half * u * u * u * u + start : -half * (w * w * w * w - 2) + start;
}

float MathUtil::easeInQuint(float start, float end, float value) {
    return (end - start) * value * value * value * value * value + start;
}

float MathUtil::easeOutQuint(float start, float end, float value) {
    const float w = value - 1;
    return (end - start) * (w * w * w * w * w + 1) + start;
}

float MathUtil::easeInOutQuint(float start, float end, float value) {
    const float half = (end - start) / 2;
    const float u = value * 2;
    const float w = u - 2;
    return u < 1 ? half * u * u * u * u * u + start : half * (w * w * w * w * w + 2) + start;
}

float MathUtil::easeInSine(float start, float end, float value) {
    const float way = end - start;
    return -way * Cos(value * (pi / 2)) + way + start;
}

float MathUtil::easeOutSine(float start, float end, float value) {
    return (end - start) * Sin(value * (pi / 2)) + start;
}

float MathUtil::easeInOutSine(float start, float end, float value) {
    // The cosine falls from 1 to -1, so the bracket runs from 0 to -2.
    return -(end - start) / 2 * (Cos(pi * value) - 1) + start;
}

float MathUtil::easeInExpo(float start, float end, float value) {
    // The power never reaches 0: at progress 0 it is 1/1024, so the curve begins about a
    // thousandth of the way past `start`.
    return (end - start) * Pow(2, 10 * (value - 1)) + start;
}

float MathUtil::easeOutExpo(float start, float end, float value) {
    // Likewise ends 1/1024 of the way before `end`.
    return (end - start) * (1 - Pow(2, -10 * value)) + start;
}

float MathUtil::easeInOutExpo(float start, float end, float value) {
    const float half = (end - start) / 2;
    const float u = value * 2;
    return u < 1 ? half * Pow(2, 10 * (u - 1)) + start : half * (2 - Pow(2, -10 * (u - 1))) + start;
}

float MathUtil::easeInCirc(float start, float end, float value) {
    // Progress must stay between -1 and 1; beyond that the root is taken of a negative number and
    // gives NaN.
    return -(end - start) * (std::sqrt(1 - value * value) - 1) + start;
}

float MathUtil::easeOutCirc(float start, float end, float value) {
    const float w = value - 1;
    return (end - start) * std::sqrt(1 - w * w) + start;
}

float MathUtil::easeInOutCirc(float start, float end, float value) {
    const float half = (end - start) / 2;
    const float u = value * 2;
    const float w = u - 2;
    // The roots limit progress to the range from -0.5 to 1.5.
    return u < 1 ? -half * (std::sqrt(1 - u * u) - 1) + start : half * (std::sqrt(1 - w * w) + 1) + start;
}

float MathUtil::linear(float start, float end, float value) { return engine::Lerp(start, end, value); }

float MathUtil::spring(float start, float end, float value) {
    // The clamp keeps `1 - c` from going negative, as a negative base has no real power of 2.2.
    const float c = Clamp(value, 0.0f, 1.0f);
    const float swing = Sin(c * pi * (0.2f + 2.5f * c * c * c)) * Pow(1 - c, 2.2f) + c;
    // Passes the end and settles back: at progress 0.5 `swing` is about 0.66, and times 1.6 that
    // is 1.05 of the way. At 1 both extra terms vanish.
    return start + (end - start) * (swing * (1 + 1.2f * (1 - c)));
}

float MathUtil::easeInBounce(float start, float end, float value) {
    const float way = end - start;
    // The outward bounce played backwards and upside down. It runs from 0 so that `start` is added
    // just once.
    return way - easeOutBounce(0, way, 1 - value) + start;
}

float MathUtil::easeOutBounce(float start, float end, float value) {
    const float way = end - start;
    // 7.5625 is 2.75 squared, so this parabola reaches the full way exactly at 1 / 2.75. Each
    // later one is centred on its own stretch and starts again from the full way: at 1 / 2.75 the
    // second gives 0.25 + 0.75 = 1.
    if (value < 1 / 2.75f) return way * (7.5625f * value * value) + start;
    if (value < 2 / 2.75f) {
        const float w = value - 1.5f / 2.75f;
        return way * (7.5625f * w * w + 0.75f) + start;
    }
    // Compared in double on purpose: the float nearest this limit belongs to the third bounce.
    if (value < 2.5 / 2.75) {
        const float w = value - 2.25f / 2.75f;
        return way * (7.5625f * w * w + 0.9375f) + start;
    }
    // The last and smallest bounce, which falls back by 1/64 of the way and ends at 1.
    const float w = value - 2.625f / 2.75f;
    return way * (7.5625f * w * w + 0.984375f) + start;
}

float MathUtil::easeInOutBounce(float start, float end, float value) {
    const float way = end - start;
    if (value < 0.5f) return easeInBounce(0, way, value * 2) * 0.5f + start;
    return easeOutBounce(0, way, value * 2 - 1) * 0.5f + way * 0.5f + start;
}

float MathUtil::easeInBack(float start, float end, float value) {
    // The bracket is negative until progress reaches about 0.63, so the value first moves back
    // behind `start`.
    return (end - start) * value * value * ((backShoot + 1) * value - backShoot) + start;
}

float MathUtil::easeOutBack(float start, float end, float value) {
    const float w = value - 1;
    // The mirror image: it passes `end` from about 0.37 on and comes back to it.
    return (end - start) * (w * w * ((backShoot + 1) * w + backShoot) + 1) + start;
}

float MathUtil::easeInOutBack(float start, float end, float value) {
    const float half = (end - start) / 2;
    const float u = value * 2;
    if (u < 1) return half * (u * u * ((backShootTwice + 1) * u - backShootTwice)) + start;
    const float w = u - 2;
    return half * (w * w * ((backShootTwice + 1) * w + backShootTwice) + 2) + start;
}

float MathUtil::easeInElastic(float start, float end, float value) {
    if (value == 0) return start;
    // The formula already gives this at 1, where the sine is -1; the shortcut at 0 matters more,
    // because the formula would be off by about 0.0005 of the way.
    if (value == 1) return start + (end - start);
    const float w = value - 1;
    return start - (end - start) * Pow(2, 10 * w) * Sin(ElasticAngle(w));
}

float MathUtil::easeOutElastic(float start, float end, float value) {
    if (value == 0) return start;
    // Here the formula would still be swinging by about 0.0005 of the way, so the end is set
    // directly.
    if (value == 1) return start + (end - start);
    return (end - start) * Pow(2, -10 * value) * Sin(ElasticAngle(value)) + (end - start) + start;
}

float MathUtil::easeInOutElastic(float start, float end, float value) {
    if (value == 0) return start;
    if (value == 1) return start + (end - start);
    const float way = end - start;
    const float u = value * 2 - 1;
    const float swing = Sin(ElasticAngle(u));
    // At `u` = 0 the power is 1 and the sine -1, so both parts meet in the middle.
    if (u < 0) return start - 0.5f * (way * Pow(2, 10 * u) * swing);
    return way * Pow(2, -10 * u) * swing * 0.5f + way + start;
}

// Interpolates degrees along the shorter way round, for angles within one turn. From 350 to 10 the
// difference is -340, so it goes up by 20 and is at 360 halfway. The result is not wrapped: it
// ends at 370, and from 10 to 350 at -10.
float MathUtil::clerp(float start, float end, float value) {
    const float way = end - start;
    if (way < -180) return start + (360 - start + end) * value;
    if (way > 180) return start - (360 - end + start) * value;
    // A difference of exactly 180 either way also goes straight.
    return start + way * value;
}

}  // namespace rail
