#pragma once

#include <cstdint>

namespace rail::engine {

// Easing functions. Scripts and tables use the numeric values.
enum class Ease : std::uint8_t {
    Unset,  // same as OutQuad
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    // The game never asks for more than one flash, so these don't oscillate.
    Flash,
    InFlash,
    OutFlash,
    InOutFlash,
    INTERNAL_Zero,    // jumps to the end immediately
    INTERNAL_Custom,  // uses the caller's curve
};

// Maps normalized time to progress. Both go from 0 to 1, but some eases overshoot.
float Eased(Ease ease, float part);

}  // namespace rail::engine
