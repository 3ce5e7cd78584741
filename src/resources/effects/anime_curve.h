#pragma once

#include "engine/math/curve.h"
#include "engine/scene/behaviour.h"

namespace rail {

// The animation curves for a laser beam on the same object.
class AnimeCurve final : public engine::Behaviour {
public:
    engine::AnimationCurve shaderProgressCurve;
    engine::AnimationCurve lineWidthCurve;
};

}  // namespace rail
