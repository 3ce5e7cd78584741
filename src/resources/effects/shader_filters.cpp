#include "resources/effects/shader_filters.h"

#include "engine/render/graphics.h"
#include "resources/loading/res_manager.h"

namespace rail {

void ShaderFilter::Init() {
    PostProcessBase::Init();
    _mat = CreateMaterial(_resManager->GetRes<engine::Shader>(_shaderResUrl, *this), _mat);
}

bool ShaderFilter::CheckResources() { return isSupported = static_cast<bool>(_mat); }

void ShaderFilter::Destroy() {
    if (_resManager) _resManager->UnloadRes(_shaderResUrl, false, *this);
    PostProcessBase::Destroy();
    _mat = nullptr;
}

void ShaderFilter::OnRenderImage(const Shared<engine::RenderTexture>& source,
                                 const Shared<engine::RenderTexture>& destination) {
    if (CheckResources()) {
        engine::Graphics::Get().Blit(source, destination, _mat);
    } else {
        engine::Graphics::Get().Blit(source, destination);
    }
}

void RadialBlur::SetPropertyFloat(std::string_view key, float value) {
    if (_mat) _mat->SetFloat(key, value);
}

void Distortion::Init() {
    ShaderFilter::Init();
    if (_mat)
        _mat->SetTexture("_NoiseTex",
                         Shared<engine::Texture>(_resManager->GetRes<engine::Texture2D>(_noiseResUrl, *this)));
}

void Distortion::Destroy() {
    if (_resManager) _resManager->UnloadRes(_noiseResUrl, false, *this);
    ShaderFilter::Destroy();
}

void Distortion::SetPropertyFloat(std::string_view key, float value) {
    if (_mat) _mat->SetFloat(key, value);
}

void InvertColor::SetPropertyColor(std::string_view key, const engine::Color& color) {
    if (_mat) _mat->SetColor(key, color);
}

}  // namespace rail
