#pragma once

#include "base/object/shared.h"
#include "engine/time/service.h"

namespace rail::engine {

class Camera;
class RenderTexture;
class Texture2D;

// Draws pictures of the running game on the CPU, only when someone asks for one.
class Painter : public Service<Painter> {
public:
    // Draws what a camera sees into the target's picture.
    virtual void PaintView(const Camera& camera, RenderTexture& target) = 0;
    // Draws the whole screen: all cameras by depth, then the overlay canvases.
    virtual Shared<Texture2D> PaintScreen() = 0;

protected:
    ~Painter() = default;
};

}  // namespace rail::engine
