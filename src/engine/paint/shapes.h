#pragma once

#include "engine/paint/renderers.h"

// Each kind of renderer, as triangles.

namespace rail::engine {

// Whether it blends with what is behind it, and so must be drawn from back to front.
bool IsTransparent(const Renderer& renderer);

}  // namespace rail::engine
