#pragma once

#include <vector>

#include "base/object/ref.h"
#include "engine/assets/asset.h"
#include "engine/render/shader_values.h"

namespace rail::engine {

// A shader with values for its properties.
class Material final : public Asset, public ShaderValues {
public:
    Material() = default;
    explicit Material(Shader* shader);
    Material(const Material& other);  // an independent copy, as renderers make

    Shader* GetShader() const { return _shader.Get(); }
    void SetShader(Shader* shader);
    Shared<Texture> MainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(Shared<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }
    Color MainColor() const;  // white unless set
    void SetMainColor(Color color) { SetColor("_Color", color); }

    // Keywords enable shader features. They use the same ids as properties.
    void EnableKeyword(ShaderProperty keyword);
    void DisableKeyword(ShaderProperty keyword);
    bool IsKeywordEnabled(ShaderProperty keyword) const;

    int renderQueue = 2000;
    int hideFlags = 0;

private:
    Ref<Shader> _shader;
    std::vector<int> _keywords;  // the enabled ones
};

}  // namespace rail::engine
