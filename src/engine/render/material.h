#pragma once

#include <vector>

#include "base/object/ref.h"
#include "engine/assets/asset.h"
#include "engine/render/shader_values.h"

namespace rail::engine {

// How something is drawn: a shader with values for its properties.
class Material final : public Asset, public ShaderValues {
public:
    Material() = default;
    explicit Material(Shader* shader);
    Material(const Material& other);  // a copy of its own, as renderers make it

    Shader* GetShader() const { return _shader.Get(); }
    void SetShader(Shader* shader);
    Shared<Texture> MainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(Shared<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }
    Color MainColor() const;  // white unless set
    void SetMainColor(Color color) { SetColor("_Color", color); }

    // Keywords switch parts of the shader on. They are named as properties are.
    void EnableKeyword(ShaderProperty keyword);
    void DisableKeyword(ShaderProperty keyword);
    bool IsKeywordEnabled(ShaderProperty keyword) const;

    int renderQueue = 2000;
    int hideFlags = 0;

private:
    Ref<Shader> _shader;
    std::vector<int> _keywords;  // those that are enabled
};

}  // namespace rail::engine
