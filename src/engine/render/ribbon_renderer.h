#pragma once

#include <vector>

#include "engine/math/curve.h"
#include "engine/render/renderer.h"

namespace rail::engine {

// The base of lines and trails: a ribbon that is turned towards the camera.
class RibbonRenderer : public Renderer {
public:
    virtual std::vector<Vector3> WorldPoints() const = 0;  // from its start to its end

    float widthMultiplier = 1;
    AnimationCurve widthCurve;  // from 0 at the first point to 1 at the last; an empty one is a constant width
    Color startColor = Color::white;
    Color endColor = Color::white;
};

}  // namespace rail::engine
