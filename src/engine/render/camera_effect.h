#pragma once

#include "base/object/shared.h"
#include "engine/render/render_texture.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// A component that takes part when the camera on its object draws, in the order of the components.
class CameraEffect : public Behaviour {
private:
    friend class Cameras;

    // As with `Behaviour`'s steps, the first call of one of these bodies ends the calls of that one.
    virtual void OnPreCull();
    // Draws what the camera or the effect before gave into the target; null is the screen.
    virtual void OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target);

    bool _usesPreCull = true;
    bool _usesImage = true;
};

}  // namespace rail::engine
