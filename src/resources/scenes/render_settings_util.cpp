/*
 * Copies the engine's sky and fog settings into a data struct and applies such a struct to the
 * engine, so that a caller can take a snapshot, override the settings and put them back. Colour
 * and fog mode may also come as text, which is parsed here. The reflection cubemap is handled
 * separately by the helper class.
 */
#include "resources/scenes/render_settings_util.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/hotpatch/hot_patch.h"

namespace rail {

using engine::FogMode;
using engine::RenderSettings;

RenderSettingsData RenderSettingsUtil::GetCurrentRenderSettingsData() {
    const RenderSettings& scene = RenderSettings::Get();
    // The fog flag is set so that applying the snapshot later does restore the fog. The text
    // fields stay empty, so the typed colour and mode are used.
    return {.SkyboxMaterial = scene.skybox,
            .IsChangeFog = true,
            .FogEnable = scene.fog,
            .FogColor = scene.fogColor,
            .FogMode = scene.fogMode,
            .Density = scene.fogDensity};
}

void RenderSettingsUtil::SetRenderSettings(const RenderSettingsData& data) {
    SetSkybox(data);
    SetFog(data);
}

void RenderSettingsUtil::SetSkybox(Shared<engine::Material> material) {
    RenderSettings::Get().skybox = std::move(material);
}

void RenderSettingsUtil::SetSkybox(const RenderSettingsData& data) {
    // The other overload assigns even a null material, so the check for "keep the current sky" has
    // to be made here.
    if (data.SkyboxMaterial) SetSkybox(data.SkyboxMaterial);
}

void RenderSettingsUtil::SetFog(const RenderSettingsData& data) {
    if (!data.IsChangeFog) return;
    RenderSettings& scene = RenderSettings::Get();
    scene.fog = data.FogEnable;
    if (!data.FogEnable) return;
    scene.fogColor = data.StrFogColor.IsNullOrEmpty() ? data.FogColor : GetColorFromStr(data.StrFogColor);
    scene.fogMode = data.StrFogMode.IsNullOrEmpty() ? data.FogMode : GetFogModeFromStr(data.StrFogMode);
    scene.fogDensity = data.Density;
}

engine::Color RenderSettingsUtil::GetColorFromStr(std::string_view colorStr) {
    const auto parts = Split(colorStr, ",");
    // Parts after the third are ignored.
    if (parts.size() < 3) throw FormatException(Format("a colour needs red, green and blue, not \"{0}\"", colorStr));
    // "255,128,0" becomes 1, about 0.5 and 0. Values aren't clamped, so 510 would give 2.
    const auto part = [&](std::size_t i) { return static_cast<float>(Parse<std::int32_t>(parts[i])) / 255; };
    return {part(0), part(1), part(2), 0};
}

FogMode RenderSettingsUtil::GetFogModeFromStr(std::string_view fogModeStr) {
    // The match is exact, including case: "exponential" gives linear fog.
    if (fogModeStr == "Exponential") return FogMode::Exponential;
    return fogModeStr == "ExponentialSquared" ? FogMode::ExponentialSquared : FogMode::Linear;
}

Shared<engine::Texture> RenderSettingsHelper::GetCustomReflectionCubemap() {
    HOT_PATCH_STATIC(RenderSettingsHelper, GetCustomReflectionCubemap);
    return RenderSettings::Get().customReflection;
}

void RenderSettingsHelper::SetCustomReflectionCubemap(const Shared<engine::Texture>& texture) {
    HOT_PATCH_STATIC(RenderSettingsHelper, SetCustomReflectionCubemap, texture);
    RenderSettings::Get().customReflection = texture;
}

}  // namespace rail
