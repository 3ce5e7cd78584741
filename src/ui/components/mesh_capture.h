#pragma once

#include <array>

#include "engine/render/camera.h"
#include "engine/render/command_buffer.h"
#include "engine/render/mesh_renderer.h"

namespace rail::ui {

// Draws a figure into a temporary texture, pixel for pixel as a camera sees it. A quad with that texture can then be
// tinted or faded as one flat picture, without the figure's overlapping parts showing through each other.
class MeshCapture {
public:
    explicit MeshCapture(String textureName) : _textureName(std::move(textureName)) {}
    MeshCapture(const MeshCapture&) = delete;
    ~MeshCapture() { Release(); }

    // `block` replaces the renderer's own. Returns false, and holds no texture, if the figure covers no pixels.
    bool Draw(const engine::MeshRenderer& figure, const engine::PropertyBlock& block, const engine::Camera& camera,
              int maxTextureSize);
    // Makes `mesh` a quad, in the local space of `quad`, that covers the figure as it was last drawn.
    void FillQuad(engine::Mesh& mesh, const engine::Transform& quad) const;
    void Release();

    const Shared<engine::RenderTexture>& Texture() const { return _texture; }

private:
    engine::Rect Project(const engine::MeshRenderer& figure, const engine::Camera& camera);  // whole pixels
    void Allocate(int width, int height);

    String _textureName;
    engine::CommandBuffer _commands;
    Shared<engine::RenderTexture> _texture;
    std::array<engine::Vector3, 4> _worldCorners;  // lower left, upper left, lower right, upper right
    std::array<engine::Vector2, 4> _uvCorners;
    engine::Vector2 _usedPart;  // of the texture, whose sides are powers of two
};

}  // namespace rail::ui
