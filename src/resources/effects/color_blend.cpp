/*
 * Lays coloured layers over a picture in two ways: as a chain of shader passes on screen, and as
 * arithmetic on the bytes of a texture. Both classes first turn their layers into materials, one
 * from background records, the other from a list set in the scene. After that the materials are
 * the only source: rendering runs them in order through temporary textures, and painting reads the
 * same properties back out of them. A renamed property therefore has to change in the setter, the
 * painting code and the shaders together.
 */
#include "resources/effects/color_blend.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/render/graphics.h"
#include "records/background_blend_fvo.h"
#include "records/background_ca.h"
#include "resources/loading/held_assets.h"

namespace rail {

using engine::Material;
using engine::RenderTexture;
using engine::Texture2D;

namespace {

// Indexed by blend type: BlendTypeOf returns 0, 1 or 2 for these entries, and
// ColorBlendBG::OnEnable lists its shaders in the same order.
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
    // The colour's alpha travels separately, and OpacityAt reads it back from here.
    material.SetFloat("_Opacity", color.a);
}

// Each material gets the result of the one before.
void BlendThrough(std::span<const Shared<Material>> materials, const Shared<RenderTexture>& source,
                  const Shared<RenderTexture>& destination) {
    engine::Graphics& graphics = engine::Graphics::Get();
    if (materials.empty()) return graphics.Blit(source, destination);
    // Two textures take turns so that no pass reads the one it writes. After each swap `previous`
    // holds the newest result: with two materials the picture goes from the source to one texture,
    // then to the other, then to the destination.
    Shared<RenderTexture> previous = RenderTexture::GetTemporary(source->Description());
    Shared<RenderTexture> current = RenderTexture::GetTemporary(source->Description());
    previous->name = "Simple ColorBlend prevSource";
    current->name = "Simple ColorBlend currentSource";
    for (const Shared<Material>& material : materials) {
        // Compares addresses, so just the first element reads `source`, even if the same material
        // is listed twice.
        graphics.Blit(&material == &materials.front() ? source : previous, current, material);
        std::swap(previous, current);
    }
    graphics.Blit(previous, destination);
    RenderTexture::ReleaseTemporary(previous);
    RenderTexture::ReleaseTemporary(current);
}

// Shaders don't run in painted pictures, so the functions below do the same in C++.

float Blended(std::string_view shader, float below, float layer) {
    if (shader == "Multiply") return below * layer;
    if (shader != "Overlay") return layer;
    // A layer value of 0.5 changes nothing: 0.25 gives 2 * 0.25 * 0.5 = 0.25, and 0.75 gives 1 - 2
    // * 0.25 * 0.5 = 0.75.
    return below < 0.5f ? 2 * below * layer : 1 - 2 * (1 - below) * (1 - layer);
}

// `height` is 0 at the bottom and 1 at the top. A gradient starts at the top and fades out over `_Center` of the
// height.
float OpacityAt(float height, const Material& layer) {
    const float opacity = layer.GetFloat("_Opacity");
    if (layer.GetFloat("_TGradient") == 0) return opacity;
    // With `_IsUpdown` set, the distance counts from the bottom, so the gradient starts there
    // instead.
    const float distance = layer.GetFloat("_IsUpdown") == 0 ? 1 - height : height;
    // With `_Center` at 0.5, a distance of 0.25 leaves half the opacity and 0.5 or more leaves
    // none. The lower bound of 0.001 prevents a division by zero.
    return opacity * std::clamp(1 - distance / std::max(layer.GetFloat("_Center"), 0.001f), 0.0f, 1.0f);
}

// Maps each value of a colour channel to its blended value.
using ChannelTable = std::array<std::uint8_t, 256>;

// With colour and opacity fixed, a channel's result depends only on its old value, so 256 entries
// serve a whole row. Multiply with 0.5 at full opacity turns 200 into 100.
ChannelTable TableOf(std::string_view shader, float channel, float opacity) {
    ChannelTable table;
    for (std::size_t value = 0; value < table.size(); ++value) {
        const float below = static_cast<float>(value) / 255;
        const float result = std::lerp(below, Blended(shader, below, channel), opacity);
        table[value] = static_cast<std::uint8_t>(std::lround(result * 255));
    }
    return table;
}

// `area` is in pixels and must lie within the picture, because nothing here clips it.
void PaintLayer(const Material& layer, Texture2D& picture, const engine::Rect& area) {
    if (layer.GetShader() == nullptr) return;  // it was unloaded
    const std::string_view shader = layer.GetShader()->name.View();
    const engine::Color color = layer.GetColor("_BaseColor");
    const auto left = static_cast<std::size_t>(area.x), width = static_cast<std::size_t>(area.width);
    const auto bottom = static_cast<std::size_t>(area.y), height = static_cast<std::size_t>(area.height);
    ChannelTable red, green, blue;
    // Lies outside the range of an alpha, so the first row fills the tables before a pixel uses
    // them.
    float opacity = -1;
    for (std::size_t row = 0; row < height; ++row) {
        // Samples the middle of the row: four rows give 0.125, 0.375, 0.625 and 0.875.
        const float place = (static_cast<float>(row) + 0.5f) / area.height;
        // The tables are rebuilt only when the opacity differs from the previous row's, so a layer
        // without a gradient builds them once.
        if (const float previous = std::exchange(opacity, OpacityAt(place, layer)); opacity != previous) {
            red = TableOf(shader, color.r, opacity);
            green = TableOf(shader, color.g, opacity);
            blue = TableOf(shader, color.b, opacity);
        }
        const std::size_t start = (bottom + row) * static_cast<std::size_t>(picture.Width()) + left;
        for (engine::PixelBytes& pixel : picture.Pixels8().subspan(start, width)) {
            pixel = {red[pixel.r], green[pixel.g], blue[pixel.b], pixel.a};
        }
    }
}

}  // namespace

engine::Color BlendLayer::GetColor() const {
    const std::string digits = hexadecimalRGB.Str();
    return engine::Color::ParseHtml(digits.starts_with('#') ? digits : '#' + digits).value_or(engine::Color::white);
}

// Discards the layers of earlier records. It has to run before SetPropertiesFromCA, which needs
// the shaders requested here.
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
    // Gives back the shaders that Init requested, under the same paths and the same owner.
    for (const std::string_view path : blendShaderPaths) ReleaseAsset(path, *this);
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
        // The fallback of 0 turns an unknown type into Normal. A layer that gets no material is
        // left out.
        if (const Shared<Material> material = CreateMaterial(_shaders[BlendTypeOf(layer, 0)].Get(), nullptr)) {
            SetBlendValues(*_materials.emplace_back(material), layer);
        }
    }
}

void ColorBlend::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(ColorBlend, OnRenderImage, source, destination);
    BlendThrough(_materials, source, destination);
}

// Each layer changes the picture in place, so the next one builds on its result, in the same order
// as on screen.
void ColorBlend::PaintOver(Texture2D& picture, const engine::Rect& area) const {
    for (const Shared<Material>& layer : _materials) PaintLayer(*layer, picture, area);
}

void ColorBlendBG::OnEnable() {
    HOT_PATCH(ColorBlendBG, OnEnable);
    _materials.clear();
    // If one shader is unset, there are no materials and OnRenderImage merely copies the picture.
    if (!normalShader || !multiplyShader || !overlayShader) return;
    engine::Shader* const shaders[] = {normalShader.Get(), multiplyShader.Get(), overlayShader.Get()};
    std::size_t type = 0;
    for (const BlendLayer& layer : blendDataList) {
        // An unknown type repeats the one before it: "multiply" followed by an unknown type gives
        // Multiply twice. At the start of the list it gives Normal.
        type = BlendTypeOf(layer, type);
        SetBlendValues(*_materials.emplace_back(PostProcessBase::CreateMaterial(shaders[type], nullptr)), layer);
    }
}

void ColorBlendBG::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(ColorBlendBG, OnRenderImage, source, destination);
    BlendThrough(_materials, source, destination);
}

void ColorBlendBG::PaintOver(Texture2D& picture, const engine::Rect& area) const {
    for (const Shared<Material>& layer : _materials) PaintLayer(*layer, picture, area);
}

}  // namespace rail
