#pragma once

#include <cstddef>

#include "engine/render/draw_order.h"
#include "engine/scene/game_object.h"

namespace rail::engine {

class Camera;
class Canvas;
class Mask;

// Visits all active objects on canvases, parents before children. Drawing and pointer hits share it, so that what is
// seen in front is also hit first.
class WidgetSearch {
protected:
    ~WidgetSearch() = default;

    // What a widget inherits from the objects above it.
    struct Surroundings {
        DrawOrder order{.isTransparent = true};
        float alpha = 1;
        bool blocksRaycasts = true;
    };

    virtual void Visit(GameObject& object, const Surroundings& around) = 0;
    // Returns false to skip the objects below the mask. Otherwise `LeaveMask` follows after them.
    virtual bool EnterMask(const Mask& mask, const Surroundings& around) = 0;
    virtual void LeaveMask() {}

    // `camera` shows the canvas; null for the screen's overlay.
    void Look(const Canvas& root, const Camera* camera);

private:
    void Look(GameObject& object, Surroundings around);

    std::size_t _place = 0;
};

}  // namespace rail::engine
