#pragma once

#include <vector>

#include "engine/paint/renderers.h"

namespace rail::engine {

class Canvas;
class Graphic;

struct SeenWidget {
    DrawOrder order;
    Graphic* graphic;
    float alpha;  // of the canvas groups above it
    Clip clip;    // of the masks above it
};

// The visible widgets below a root canvas, in no particular order. `layers` is a camera's culling mask.
std::vector<SeenWidget> FindWidgets(const Canvas& root, const Stage& stage, int layers);
void PaintWidget(Stage& stage, const SeenWidget& widget, const TextureSource& textures);

}  // namespace rail::engine
