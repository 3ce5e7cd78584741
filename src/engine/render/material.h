#pragma once

#include <string_view>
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

    void EnableKeyword(std::string_view keyword);
    void DisableKeyword(std::string_view keyword);
    bool IsKeywordEnabled(std::string_view keyword) const;
    const std::vector<String>& Keywords() const { return _keywords; }

    int renderQueue = 2000;
    int hideFlags = 0;

private:
    Ref<Shader> _shader;
    std::vector<String> _keywords;  // as they were enabled
};

}  // namespace rail::engine
