#pragma once

#include <functional>
#include <vector>

#include "engine/paint/stage.h"
#include "engine/render/draw_order.h"

namespace rail::engine {

class Camera;
class Renderer;
class Texture;

// Returns the pixels of a texture, or null for none. Draws the cameras that render into it first.
using TextureSource = std::function<const Texture2D*(const Texture* texture)>;

struct SeenRenderer {
    DrawOrder order;
    const Renderer* renderer;
};

// What the camera shows of the scenes, in no particular order.
std::vector<SeenRenderer> FindRenderers(const Camera& camera);
void PaintRenderer(Stage& stage, const Renderer& renderer, const TextureSource& textures);

}  // namespace rail::engine
