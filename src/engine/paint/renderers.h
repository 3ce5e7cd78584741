#pragma once

#include <functional>
#include <vector>

#include "engine/paint/stage.h"
#include "engine/render/draw_order.h"
#include "engine/render/material.h"

namespace rail::engine {

class Camera;
class Renderer;
class Texture;
class Transform;

// Returns the pixels of a texture, or null for none. Draws the cameras that render into it first.
using TextureSource = std::function<const Texture2D*(const Texture* texture)>;

struct SeenRenderer {
    DrawOrder order;
    const Renderer* renderer;
};

// What the camera shows of the scenes, in no particular order. Also sets the stage's `sunlight`.
std::vector<SeenRenderer> FindRenderers(const Camera& camera, Stage& stage);

// What a renderer's shape is drawn with: its own materials and block, or others.
struct Surface {
    explicit Surface(const Renderer& renderer);
    Surface(const Shared<Material>& material, const PropertyBlock& givenBlock, int subMesh)
        : materials(&material, 1), block(givenBlock), onlySubMesh(subMesh) {}

    const Material* MaterialOf(std::size_t subMesh) const;  // null for plain white

    std::span<const Shared<Material>> materials;
    const PropertyBlock& block;
    int onlySubMesh = -1;  // or -1 for all
};

// `viewer` is the camera's place, which some shapes face.
void PaintRenderer(Stage& stage, const Renderer& renderer, const Surface& surface, const Transform& viewer,
                   const TextureSource& textures);

}  // namespace rail::engine
