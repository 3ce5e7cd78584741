/*
 * Camera effects that each draw the screen through one shader loaded as a game resource.
 * `ShaderFilter` loads the shader in `Init`, checks for its material before each draw and releases
 * the shader in `Destroy`. The subclasses pass properties on to the material by name, and
 * `Distortion` also loads a texture. Properties set before `Init` are lost, since there is no
 * material to hold them.
 */
#include "resources/effects/shader_filters.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/render/graphics.h"
#include "resources/loading/held_assets.h"

namespace rail {

void ShaderFilter::Init() {
    HOT_PATCH(ShaderFilter, Init);
    // Must come first, because it sets the `_resManager` used on the next line.
    PostProcessBase::Init();
    // The effect itself is the key for the load, and `Destroy` releases with the same path and
    // key. A shader that fails to load leaves the material null.
    _mat = CreateMaterial(_resManager->GetRes<engine::Shader>(_shaderResUrl, *this), _mat);
}

// An assignment, not a comparison: it refreshes `isSupported` and returns the new value.
bool ShaderFilter::CheckResources() { return isSupported = static_cast<bool>(_mat); }

void ShaderFilter::Destroy() {
    HOT_PATCH(ShaderFilter, Destroy);
    ReleaseAsset(_shaderResUrl, *this);
    PostProcessBase::Destroy();
    // Makes later property calls do nothing, and lets another `Init` build a new material.
    _mat = nullptr;
}

void ShaderFilter::OnRenderImage(const Shared<engine::RenderTexture>& source,
                                 const Shared<engine::RenderTexture>& destination) {
    HOT_PATCH(ShaderFilter, OnRenderImage, source, destination);
    if (CheckResources()) {
        engine::Graphics::Get().Blit(source, destination, _mat, Pass());
    } else {
        // Copies the image unchanged, so a missing shader costs the effect and not the picture.
        engine::Graphics::Get().Blit(source, destination);
    }
}

void RadialBlur::SetPropertyFloat(std::string_view key, float value) {
    HOT_PATCH(RadialBlur, SetPropertyFloat, key, value);
    // The key is the name of the shader property and is passed on as it is.
    if (_mat) _mat->SetFloat(key, value);
}

void ShockWave::SetPropertyFloat(std::string_view key, float value) {
    HOT_PATCH(ShockWave, SetPropertyFloat, key, value);
    if (_mat) _mat->SetFloat(key, value);
}

void ShockWave::SetPropertyVector(std::string_view key, const engine::Vector4& value) {
    HOT_PATCH(ShockWave, SetPropertyVector, key, value);
    if (_mat) _mat->SetVector(key, value);
}

void ShockWave::SetPropertyColor(std::string_view key, const engine::Color& color) {
    HOT_PATCH(ShockWave, SetPropertyColor, key, color);
    if (_mat) _mat->SetColor(key, color);
}

void Distortion::Init() {
    HOT_PATCH(Distortion, Init);
    ShaderFilter::Init();
    // Without a material there is nothing to hold the noise texture, so it isn't loaded.
    if (_mat)
        _mat->SetTexture("_NoiseTex",
                         Shared<engine::Texture>(_resManager->GetRes<engine::Texture2D>(_noiseResUrl, *this)));
}

void Distortion::Destroy() {
    HOT_PATCH(Distortion, Destroy);
    // Releases its own texture before the base class releases the shader and drops the resource
    // manager, the reverse of the order in `Init`.
    ReleaseAsset(_noiseResUrl, *this);
    ShaderFilter::Destroy();
}

void Distortion::SetPropertyFloat(std::string_view key, float value) {
    HOT_PATCH(Distortion, SetPropertyFloat, key, value);
    if (_mat) _mat->SetFloat(key, value);
}

void InvertColor::SetPropertyColor(std::string_view key, const engine::Color& color) {
    HOT_PATCH(InvertColor, SetPropertyColor, key, color);
    if (_mat) _mat->SetColor(key, color);
}

}  // namespace rail
