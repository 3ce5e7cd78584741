#pragma once

#include <cstdint>

namespace rail::engine {

// How a value's way is spread over the time. Scripts and tables use the numbers.
enum class Ease : std::uint8_t {
    Unset,  // out-quad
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
    // These blink a number of times before they arrive. Nobody asks for more than once, so they go straight.
    Flash,
    InFlash,
    OutFlash,
    InOutFlash,
    INTERNAL_Zero,    // is there from the first moment
    INTERNAL_Custom,  // by a curve of the caller's
};

// How much of the way is done after this part of the time; both from 0 to 1, though some swing past the end.
float Eased(Ease ease, float part);

}  // namespace rail::engine
