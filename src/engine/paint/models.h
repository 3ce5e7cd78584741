#pragma once

#include "engine/paint/renderers.h"

namespace rail::engine {

// Draws a renderer's mesh, if it has one, in the scene's light and fog.
void PaintModel(Stage& stage, const Renderer& renderer, const Surface& surface, const Transform& viewer,
                const TextureSource& textures);

}  // namespace rail::engine
