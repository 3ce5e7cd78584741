#pragma once

#include <vector>

#include "engine/paint/renderers.h"

namespace rail::engine {

class Graphic;

struct SeenWidget {
    DrawOrder order;
    Graphic* graphic;
    Color tint;  // of its control and of the canvas groups above it
    Clip clip;   // of the masks above it
};

// The widgets that a camera shows, or the screen's overlay for null, in no particular order.
std::vector<SeenWidget> FindWidgets(const Stage& stage, const Camera* camera);
void PaintWidget(Stage& stage, const SeenWidget& widget, const TextureSource& textures);

}  // namespace rail::engine
