/*
 * Turns the grading settings and eight curves into a colour lookup strip on the GPU, which a final
 * material then samples. `Bake` samples the curves into a small texture when `isCatch` is false,
 * copies the settings into the baker material and draws the strip. `UseStrip` then hands the
 * finished strip to the final material, so it belongs after `Bake`. `StripDescription` and
 * `SetUpStrip` give the size and sampling state that both of them count on.
 */
#include "resources/effects/grading.h"

#include <array>
#include <utility>

#include "engine/platform/system_info.h"
#include "engine/render/graphics.h"
#include "engine/render/hide_flags.h"
#include "engine/time/clock.h"
#include "resources/effects/local_shader_ids.h"

namespace rail {

using namespace engine;

namespace {

bool Supports(TextureFormat format) { return SystemInfo::Get().SupportsTextureFormat(static_cast<int>(format)); }

// Tries half floats first, then 10 bits per colour channel. The fallback has 8 bits per channel,
// so its steps are the coarsest.
TextureFormat GetLutFormat() {
    for (const TextureFormat format : {TextureFormat::ARGBHalf, TextureFormat::ARGB2101010}) {
        if (Supports(format)) return format;
    }
    return TextureFormat::ARGB32;
}

TextureFormat GetCurveFormat() {
    return Supports(TextureFormat::RGBAHalf) ? TextureFormat::RGBAHalf : TextureFormat::ARGB32;
}

// An empty curve with 0.5, the neutral value. Hue is an angle, so the two curves indexed by hue
// loop, while those indexed by saturation or luminance have two separate ends.
Shared<GradingCurve> MakeCurve(bool isLoop) { return MakeShared<GradingCurve>(AnimationCurve(), 0.5f, isLoop); }

// Bilinear filtering blends neighbouring entries. Clamping keeps a sample at one edge from
// blending with the opposite edge.
void SetUpLookUp(Texture& texture) {
    texture.filterMode = FilterMode::Bilinear;
    texture.wrapMode = WrapMode::Clamp;
    texture.anisotropy = 0;
    texture.hideFlags = dontSave;
}

Vector4 ToVector4(const Vector3& v) { return {v.x, v.y, v.z, 0}; }

}  // namespace

Grading::Grading(std::string_view curvesName)
    : hueVsHueCurve(MakeCurve(true)),
      hueVsSatCurve(MakeCurve(true)),
      satVsSatCurve(MakeCurve(false)),
      lumVsSatCurve(MakeCurve(false)),
      _curvesName(curvesName) {}

// All eight curves must be cached for this frame before the refresh, which reads only their cached
// values. It leaves `isCatch` alone, so a direct call before the first `Bake` doesn't spare that
// one its own sampling.
void Grading::DirectCatchSpline() {
    const std::int64_t frame = Clock::Get().FrameCount();
    for (const auto* curve : {&masterCurve, &redCurve, &greenCurve, &blueCurve, &hueVsHueCurve, &hueVsSatCurve,
                              &satVsSatCurve, &lumVsSatCurve}) {
        (*curve)->Cache(frame);
    }
    RefreshCurvePixelCache();
}

// Creates the texture once and refills it on later calls. Each column is one curve position, and
// each of the two rows packs four curves into the colour channels.
void Grading::RefreshCurvePixelCache() {
    constexpr int width = GradingCurve::valueCount;
    if (!m_GradingCurves) {
        m_GradingCurves = MakeShared<Texture2D>(width, 2, GetCurveFormat());
        m_GradingCurves->name = _curvesName;
        SetUpLookUp(*m_GradingCurves);
    }
    std::array<Color, 2 * width> pixels;
    for (int i = 0; i < width; ++i) {
        const auto read = [i](const Shared<GradingCurve>& curve) { return curve->CachedValue(i); };
        const auto place = static_cast<std::size_t>(i);
        pixels[place] = {read(hueVsHueCurve), read(hueVsSatCurve), read(satVsSatCurve), read(lumVsSatCurve)};
        // The second row starts `width` pixels into the array, since pixels are stored row by row.
        pixels[place + width] = {read(redCurve), read(greenCurve), read(blueCurve), read(masterCurve)};
    }
    m_GradingCurves->SetPixels(pixels);
    m_GradingCurves->Apply();
}

// 32 slices of 32 × 32 side by side make a strip of 1024 × 32. Linear means that the values are
// stored without sRGB conversion.
TargetDescription Grading::StripDescription() {
    return {.width = k_Lut2DSize * k_Lut2DSize,
            .height = k_Lut2DSize,
            .format = GetLutFormat(),
            .colorSpace = ColorSpace::Linear};
}

void Grading::SetUpStrip(RenderTexture& strip) {
    strip.name = "Color Grading Strip Lut";
    SetUpLookUp(strip);
    strip.useMipMap = false;
    strip.autoGenerateMips = false;
}

void Grading::Bake(const Shared<Material>& baker, const Shared<RenderTexture>& strip) {
    // Sets the flag and samples only if it was clear. A curve changed later has no effect until
    // the flag is cleared or `DirectCatchSpline` is called.
    if (!std::exchange(isCatch, true)) DirectCatchSpline();
    using Id = LocalShaderIDs;
    constexpr float size = k_Lut2DSize;
    // For size 32 this is {32, 0.5 / 1024, 0.5 / 32, 32 / 31}: the size, half a texel across and
    // down, and a scale that stretches the texel centres to the full 0 to 1 range.
    baker->SetVector(Id::Lut2D_Params, {size, 0.5f / (size * size), 0.5f / size, size / (size - 1)});
    baker->SetVector(Id::ColorBalance, ToVector4(WhiteBalance(temperature, tint)));
    baker->SetColor(Id::ColorFilter, colorFilter);
    // Hue goes from degrees to turns, so 90 becomes 0.25. For saturation and contrast, -100
    // becomes 0, 0 becomes 1 and 100 becomes 2.
    baker->SetVector(Id::HueSatCon, {hueShift / 360, saturation / 100 + 1, contrast / 100 + 1, 0});
    // Mixer weights are percentages, so 100 passes a channel through at full strength.
    baker->SetVector(Id::ChannelMixerRed, Vector4{mixerRedOutRedIn, mixerRedOutGreenIn, mixerRedOutBlueIn} / 100);
    baker->SetVector(Id::ChannelMixerGreen,
                     Vector4{mixerGreenOutRedIn, mixerGreenOutGreenIn, mixerGreenOutBlueIn} / 100);
    baker->SetVector(Id::ChannelMixerBlue, Vector4{mixerBlueOutRedIn, mixerBlueOutGreenIn, mixerBlueOutBlueIn} / 100);
    baker->SetVector(Id::Lift, ToVector4(GradingLift(lift)));
    baker->SetVector(Id::InvGamma, ToVector4(GradingInverseGamma(gamma)));
    baker->SetVector(Id::Gain, ToVector4(GradingGain(gain)));
    baker->SetFloat(Id::Brightness, (brightness + 100) / 100);
    baker->SetTexture(Id::Curves, m_GradingCurves);
    // There is no source image, because the strip is computed from the material's properties
    // alone.
    Graphics::Get().Blit(nullptr, strip, baker, 0);
}

// Fills `Lut2D_Params` with a different layout from the one in `Bake`: {1 / 1024, 1 / 32, 31, 0}
// for the usual strip. The baker and the final material must therefore each get their own values.
void Grading::UseStrip(Material& material, const Shared<RenderTexture>& strip) {
    const auto width = static_cast<float>(strip->Width()), height = static_cast<float>(strip->Height());
    material.SetVector(LocalShaderIDs::Lut2D_Params, {1 / width, 1 / height, height - 1, 0});
    material.SetTexture(LocalShaderIDs::Lut2D, strip);
}

}  // namespace rail
