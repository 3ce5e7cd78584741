#pragma once

#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "engine/render/material.h"
#include "engine/render/render_texture.h"
#include "engine/render/texture_2d.h"
#include "engine/time/service.h"

namespace rail::engine {

class Mesh;

inline constexpr int allPasses = -1;

// Drawing orders that belong to no camera, and what all materials share. Without a graphics
// processor they are only written down (see recorder.h).
class Graphics : public Service<Graphics> {
public:
    Graphics();

    // Draws one picture over another, as it is or through a material. A null target is the screen.
    void Blit(const Shared<Texture>& source, const Shared<RenderTexture>& target);
    void Blit(const Shared<Texture>& source, const Shared<RenderTexture>& target, const Shared<Material>& material,
              int pass = allPasses);
    void DrawFullScreen(const Shared<Texture>& source, const Shared<RenderTexture>& target,
                        const Shared<Material>& material, int pass = 0);  // by one triangle
    void DrawMesh(const Shared<Mesh>& mesh, const Matrix4x4& place, const Shared<Material>& material, int subMesh = 0);

    // What every shader sees.
    void SetGlobal(ShaderProperty property, ShaderValues::Stored value);
    const ShaderValues& Globals() const { return _globals; }

    const Shared<Texture2D>& WhiteTexture() const { return _white; }
    void AddShader(Shared<Shader> shader);            // one of this name takes the place of an earlier
    Shader* FindShader(std::string_view name) const;  // those packaged with the program too, in resources/Shaders

    // A camera's projection as this device's shaders need it to draw into a picture.
    static Matrix4x4 ProjectionIntoPicture(const Matrix4x4& projection);

    Shared<RenderTexture> GetTemporary(const TargetDescription& description);
    void ReleaseTemporary(const Shared<RenderTexture>& texture);
    int TemporariesInUse() const { return _temporariesInUse; }

    Shared<RenderTexture> activeTarget;  // null: the screen

private:
    ShaderValues _globals;
    Shared<Texture2D> _white;
    std::vector<Shared<Shader>> _shaders;
    std::vector<Shared<RenderTexture>> _freeTemporaries;
    int _temporariesInUse = 0;
};

}  // namespace rail::engine
