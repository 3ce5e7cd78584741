#include "engine/math/scalar.h"

namespace rail::engine {

float GammaToLinear(float value) {
    if (value <= 0.04045f) return value / 12.92f;
    if (value < 1.0f) return Pow((value + 0.055f) / 1.055f, 2.4f);
    return Pow(value, 2.2f);  // sRGB is undefined above 1, so use a plain power
}

}  // namespace rail::engine
