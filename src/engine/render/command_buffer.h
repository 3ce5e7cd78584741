#pragma once

#include <span>
#include <vector>

#include "engine/math/rect.h"
#include "engine/render/mesh.h"
#include "engine/render/recorder.h"
#include "engine/render/render_texture.h"
#include "engine/render/renderer.h"

namespace rail::engine {

// A reusable list of draw commands. Run it with `Execute`, or attach it to a camera.
class CommandBuffer final : public Object {
public:
    struct Command {
        DrawCommand draw;
        PropertyBlock block = {};
        Ref<const Renderer> renderer = {};  // of `DrawRenderer`
    };

    void Clear();

    void SetRenderTarget(Shared<RenderTexture> target);  // for the commands that follow
    void ClearRenderTarget(const Color& color);          // clears depth too
    void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);
    void SetViewport(const Rect& pixels);
    // Draws with all passes. The block is copied; the material is read when the buffer runs.
    void DrawMesh(const Mesh& mesh, const Matrix4x4& place, Shared<Material> material, int subMesh,
                  const PropertyBlock& block = {});
    // Draws a renderer's shape with this material and block instead of its own. A null material is opaque white.
    void DrawRenderer(const Renderer& renderer, Shared<Material> material, int subMesh, const PropertyBlock& block);
    void Blit(Shared<Texture> source, Shared<RenderTexture> target);

    void Execute() const;
    std::span<const Command> Commands() const { return _commands; }

    String name;

private:
    std::vector<Command> _commands;
    Shared<RenderTexture> _target;
};

}  // namespace rail::engine
