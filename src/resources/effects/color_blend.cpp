#include "resources/effects/color_blend.h"

#include <span>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/render/graphics.h"
#include "records/background_blend_fvo.h"
#include "records/background_ca.h"
#include "resources/loading/res_manager.h"

namespace rail {

using engine::Material;
using engine::RenderTexture;

namespace {

constexpr std::string_view blendShaderPaths[] = {"Shader/PostProcessing/Blend/Normal",
                                                 "Shader/PostProcessing/Blend/Multiply",
                                                 "Shader/PostProcessing/Blend/Overlay"};

// An unknown type keeps `previous`.
std::size_t BlendTypeOf(const BlendLayer& layer, std::size_t previous) {
    return layer.type == "normal" ? 0 : layer.type == "multiply" ? 1 : layer.type == "overlay" ? 2 : previous;
}

void SetBlendValues(Material& material, const BlendLayer& layer) {
    const engine::Color color = layer.GetColor();
    material.SetColor("_BaseColor", color);
    material.SetFloat("_Center", layer.range);
    material.SetFloat("_TGradient", layer.gradient ? 1 : 0);
    material.SetFloat("_IsUpdown", layer.isUpdown ? 1 : 0);
    material.SetFloat("_Opacity", color.a);
}

// Each material gets the result of the one before.
void BlendThrough(std::span<const Shared<Material>> materials, const Shared<RenderTexture>& source,
                  const Shared<RenderTexture>& destination) {
    engine::Graphics& graphics = engine::Graphics::Get();
    if (materials.empty()) return graphics.Blit(source, destination);
    Shared<RenderTexture> previous = RenderTexture::GetTemporary(source->Description());
    Shared<RenderTexture> current = RenderTexture::GetTemporary(source->Description());
    previous->name = "Simple ColorBlend prevSource";
    current->name = "Simple ColorBlend currentSource";
    for (const Shared<Material>& material : materials) {
        graphics.Blit(&material == &materials.front() ? source : previous, current, material);
        std::swap(previous, current);
    }
    graphics.Blit(previous, destination);
    RenderTexture::ReleaseTemporary(previous);
    RenderTexture::ReleaseTemporary(current);
}

}  // namespace

engine::Color BlendLayer::GetColor() const {
    const std::string digits = hexadecimalRGB.Str();
    return engine::Color::ParseHtml(digits.starts_with('#') ? digits : '#' + digits).value_or(engine::Color::white);
}

void ColorBlend::Init() {
    HOT_PATCH(ColorBlend, Init);
    PostProcessBase::Init();
    for (std::size_t i = 0; i < _shaders.size(); ++i) {
        _shaders[i] = _resManager->GetRes<engine::Shader>(blendShaderPaths[i], *this);
    }
    _materials.clear();
}

void ColorBlend::Destroy() {
    HOT_PATCH(ColorBlend, Destroy);
    for (const std::string_view path : blendShaderPaths) {
        if (_resManager) _resManager->UnloadRes(path, false, *this);
    }
    _materials.clear();
    PostProcessBase::Destroy();
}

void ColorBlend::SetPropertiesFromCA(const CABase& record) {
    HOT_PATCH(ColorBlend, SetPropertiesFromCA, record);
    const auto* background = dynamic_cast<const BackgroundCA*>(&record);
    if (background == nullptr) return;
    for (const BackgroundBlendFVO& item : background->blendList) {
        const BlendLayer layer{.type = item.type.Text(),
                               .hexadecimalRGB = item.hexadecimalRGB,
                               .isUpdown = item.isUpdown,
                               .gradient = item.gradient,
                               .range = static_cast<float>(item.range)};
        if (const Shared<Material> material = CreateMaterial(_shaders[BlendTypeOf(layer, 0)].Get(), nullptr)) {
            SetBlendValues(*_materials.emplace_back(material), layer);
        }
    }
}

void ColorBlend::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(ColorBlend, OnRenderImage, source, destination);
    BlendThrough(_materials, source, destination);
}

void ColorBlendBG::OnEnable() {
    HOT_PATCH(ColorBlendBG, OnEnable);
    _materials.clear();
    if (!normalShader || !multiplyShader || !overlayShader) return;
    engine::Shader* const shaders[] = {normalShader.Get(), multiplyShader.Get(), overlayShader.Get()};
    std::size_t type = 0;
    for (const BlendLayer& layer : blendDataList) {
        type = BlendTypeOf(layer, type);
        SetBlendValues(*_materials.emplace_back(PostProcessBase::CreateMaterial(shaders[type], nullptr)), layer);
    }
}

void ColorBlendBG::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(ColorBlendBG, OnRenderImage, source, destination);
    BlendThrough(_materials, source, destination);
}

}  // namespace rail
