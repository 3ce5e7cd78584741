#pragma once

#include "engine/paint/raster.h"

namespace rail::engine {

// Draws this frame's elements of the immediate-mode interface, which lie over the whole screen.
void PaintGui(Raster& raster, const Rect& screen);

}  // namespace rail::engine
