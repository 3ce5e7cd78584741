#pragma once

#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "engine/render/material.h"
#include "engine/render/render_texture.h"
#include "engine/render/texture_2d.h"
#include "engine/time/service.h"

namespace rail::engine {

inline constexpr int allPasses = -1;

// Draw calls outside any camera, and global shader state. Without a GPU the calls are only recorded (see recorder.h).
class Graphics : public Service<Graphics> {
public:
    Graphics();

    // Copies a texture to the target, optionally through a material. A null target is the screen.
    void Blit(const Shared<Texture>& source, const Shared<RenderTexture>& target);
    void Blit(const Shared<Texture>& source, const Shared<RenderTexture>& target, const Shared<Material>& material,
              int pass = allPasses);
    void DrawFullScreen(const Shared<Texture>& source, const Shared<RenderTexture>& target,
                        const Shared<Material>& material, int pass = 0);  // one full-screen triangle
    // Copies the part of `source` that starts at (x, y) and has the size of `target`. Needs `Camera::Render` before.
    void ReadPixels(const Shared<RenderTexture>& source, int x, int y, const Shared<Texture2D>& target);

    // Sets a value for all shaders.
    void SetGlobal(ShaderProperty property, ShaderValues::Stored value);
    const ShaderValues& Globals() const { return _globals; }

    const Shared<Texture2D>& WhiteTexture() const { return _white; }

    // Adapts a projection matrix to this device's conventions for rendering into a texture.
    static Matrix4x4 RenderTextureProjection(const Matrix4x4& projection);

    Shared<RenderTexture> GetTemporary(const TargetDescription& description);
    void ReleaseTemporary(const Shared<RenderTexture>& texture);
    int TemporariesInUse() const { return _temporariesInUse; }

private:
    ShaderValues _globals;
    Shared<Texture2D> _white;
    std::vector<Shared<RenderTexture>> _freeTemporaries;
    int _temporariesInUse = 0;
};

}  // namespace rail::engine
