#pragma once

#include "engine/math/curve.h"
#include "engine/scene/behaviour.h"

namespace rail {

// Carries the curves by which a laser beam on the same object is animated.
class AnimeCurve final : public engine::Behaviour {
public:
    engine::AnimationCurve shaderProgressCurve;
    engine::AnimationCurve lineWidthCurve;
};

}  // namespace rail
