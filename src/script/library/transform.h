#pragma once

#include <cstdint>

#include "script/library/matrix.h"

namespace rail::as3r {

// Two plain data classes for scripts. They don't affect rendering.

struct ColorTransform final : Object {
    double redMultiplier = 1;
    double greenMultiplier = 1;
    double blueMultiplier = 1;
    double alphaMultiplier = 1;
    double redOffset = 0;
    double greenOffset = 0;
    double blueOffset = 0;
    double alphaOffset = 0;
    std::uint32_t color = 0;
};

struct Transform final : Object {
    Shared<Matrix> matrix;
    Shared<ColorTransform> colorTransform;
};

}  // namespace rail::as3r
