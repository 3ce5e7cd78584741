#pragma once

#include "engine/paint/renderers.h"
#include "engine/render/material.h"

namespace rail::engine {

// How a material, and the values that a renderer sets over it, draw a shape.
struct Look {
    Brush brush;
    Color color = Color::white;  // times the shape's own colours
    Vector4 tiling{1, 1, 0, 0};  // a factor and an offset for places in the texture
};

// `material` may be null.
Look LookOf(const Material* material, const PropertyBlock& block, const TextureSource& textures);

// Draws triangles with the look's colour and tiling.
void Draw(Stage& stage, std::vector<WidgetMesh::Vertex> vertices, std::span<const int> corners,
          const Matrix4x4& toWorld, const Look& look);

// Whether shapes with this material blend with what is behind them.
bool IsTransparent(const Material& material);

}  // namespace rail::engine
