#pragma once

#include "base/object/shared.h"
#include "engine/math/rect.h"
#include "engine/render/render_texture.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// A component that hooks into the rendering of its object's camera. Effects run in component order.
class CameraEffect : public Behaviour {
public:
    // What the effect's shaders would do to this part of a picture, in whole pixels. Most effects don't show in one.
    virtual void PaintOver(Texture2D&, const Rect&) const {}

private:
    friend class Cameras;

    // As in `Behaviour`, the default body unsubscribes from that callback on its first call.
    virtual void OnPreCull();
    // Renders the output of the camera or the previous effect into `target`, which is null for the screen.
    virtual void OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target);

    bool _usesPreCull = true;
    bool _usesImage = true;
};

}  // namespace rail::engine
