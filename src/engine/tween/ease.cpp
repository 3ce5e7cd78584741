/*
 * Computes easing curves. `Eased` settles the two ends and the special eases, then splits the enum
 * value into a curve and a form. The table holds only the "in" curves, and `Shaped` mirrors them
 * for the other forms, so the order of `curves` must match that of `Ease`.
 */
#include "engine/tween/ease.h"

#include "engine/math/scalar.h"

namespace rail::engine {

namespace {

using Curve = float (*)(float part);

float Sine(float t) { return 1 - Cos(t * pi / 2); }
float Quad(float t) { return t * t; }
float Cubic(float t) { return t * t * t; }
float Quart(float t) { return t * t * t * t; }
float Quint(float t) { return t * t * t * t * t; }
// The power is still about 0.001 at 0, so 0 is handled apart to start exactly there.
float Expo(float t) { return t == 0 ? 0 : Pow(2, 10 * (t - 1)); }
float Circ(float t) { return 1 - std::sqrt(1 - t * t); }
float Elastic(float t) {
    constexpr float period = 0.3f;
    return -Pow(2, 10 * (t - 1)) * Sin((t - 1 - period / 4) * 2 * pi / period);
}
float Back(float t) {
    constexpr float overshoot = 1.70158f;  // gives a 10% overshoot
    return t * t * ((overshoot + 1) * t - overshoot);
}
float Bounce(float t) {
    // Four parabolas, measured from the end.
    const float left = 1 - t;
    constexpr float steepness = 7.5625f;
    constexpr float hop = 1 / 2.75f;
    if (left < hop) return 1 - steepness * left * left;
    // Picks the centre and height of the parabola. For `left` 0.5 they are about 0.545 and 0.75,
    // which gives about 0.234.
    const float middle = left < 2 * hop ? 1.5f * hop : left < 2.5f * hop ? 2.25f * hop : 2.625f * hop;
    const float rest = left < 2 * hop ? 0.75f : left < 2.5f * hop ? 0.9375f : 0.984375f;
    return 1 - (steepness * (left - middle) * (left - middle) + rest);
}

// In enum order; each has an in, out and in-out form.
constexpr Curve curves[] = {Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Elastic, Back, Bounce};

float Shaped(Curve curve, int form, float t) {
    if (form == 0) return curve(t);
    if (form == 1) return 1 - curve(1 - t);
    // Two half-size copies, the second one turned around. With `Quad`, 0.25 gives 0.125 and 0.75
    // gives 0.875.
    return t < 0.5f ? curve(2 * t) / 2 : 1 - curve(2 - 2 * t) / 2;
}

}  // namespace

float Eased(Ease ease, float part) {
    // `INTERNAL_Zero` is let through because it is 1 even at the start.
    if (part <= 0 && ease != Ease::INTERNAL_Zero) return 0;
    if (part >= 1) return 1;
    switch (ease) {
        case Ease::Unset: return Eased(Ease::OutQuad, part);
        case Ease::Linear:
        case Ease::Flash:
        case Ease::INTERNAL_Custom: return part;
        case Ease::InFlash: return Eased(Ease::InQuad, part);
        case Ease::OutFlash: return Eased(Ease::OutQuad, part);
        case Ease::InOutFlash: return Eased(Ease::InOutQuad, part);
        case Ease::INTERNAL_Zero: return 1;
        default: break;
    }
    // `OutCubic` is 7 after `InSine`: 7 / 3 is 2, `Cubic`, and 7 % 3 is 1, the out form. Values
    // past the 30 table eases fall back to linear.
    const int index = static_cast<int>(ease) - static_cast<int>(Ease::InSine);
    return index < 30 ? Shaped(curves[index / 3], index % 3, part) : part;
}

}  // namespace rail::engine
