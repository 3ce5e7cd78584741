/*
 * Combines a shader with property values, a render queue and a list of enabled keywords.
 */
#include "engine/render/material.h"

#include <algorithm>

namespace rail::engine {

Material::Material(Shader* shader) { SetShader(shader); }

// Lists the members by hand, so a new one must be added here or copies will get its default. The
// shader itself is shared.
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
    // Replaces a queue set earlier, so set a custom one after the shader. The name is filled only
    // once.
    renderQueue = shader->renderQueue;
    if (name.IsNull()) name = shader->name;
}

Color Material::MainColor() const { return Has("_Color") ? GetColor("_Color") : Color::white; }

void Material::EnableKeyword(ShaderProperty keyword) {
    if (!IsKeywordEnabled(keyword)) _keywords.push_back(keyword.id);
}

void Material::DisableKeyword(ShaderProperty keyword) { std::erase(_keywords, keyword.id); }

bool Material::IsKeywordEnabled(ShaderProperty keyword) const {
    return std::ranges::find(_keywords, keyword.id) != _keywords.end();
}

}  // namespace rail::engine
