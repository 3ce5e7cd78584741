#include "engine/render/material.h"

#include <algorithm>

namespace rail::engine {

Material::Material(Shader* shader) { SetShader(shader); }

Material::Material(const Material& other)
    : Asset(other),
      ShaderValues(other),
      renderQueue(other.renderQueue),
      hideFlags(other.hideFlags),
      _shader(other._shader),
      _keywords(other._keywords) {}

void Material::SetShader(Shader* shader) {
    _shader = shader;
    if (shader == nullptr) return;
    renderQueue = shader->renderQueue;
    if (name.IsNull()) name = shader->name;
}

Color Material::MainColor() const { return Has("_Color") ? GetColor("_Color") : Color::white; }

void Material::EnableKeyword(std::string_view keyword) {
    if (!IsKeywordEnabled(keyword)) _keywords.emplace_back(keyword);
}

void Material::DisableKeyword(std::string_view keyword) {
    std::erase_if(_keywords, [&](const String& enabled) { return enabled == keyword; });
}

bool Material::IsKeywordEnabled(std::string_view keyword) const {
    return std::ranges::any_of(_keywords, [&](const String& enabled) { return enabled == keyword; });
}

}  // namespace rail::engine
