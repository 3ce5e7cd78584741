/*
 * Feeds the chromatic aberration inputs of a material and builds a small spectrum texture when the
 * caller has none.
 */
#include "resources/effects/chromatic_aberration.h"

#include "engine/render/hide_flags.h"
#include "engine/render/material.h"
#include "engine/render/texture_2d.h"
#include "resources/effects/local_shader_ids.h"

namespace rail {

using namespace engine;

namespace {

// Three pixels are enough, since bilinear filtering mixes the colours between them and clamping
// keeps the red and blue ends apart.
Shared<Texture2D> MakeSpectrum() {
    auto spectrum = MakeShared<Texture2D>(3, 1, TextureFormat::RGB24);
    spectrum->name = "Chromatic Aberration Spectrum Lookup";
    spectrum->filterMode = FilterMode::Bilinear;
    spectrum->wrapMode = WrapMode::Clamp;
    spectrum->anisotropy = 0;
    spectrum->hideFlags = dontSave;
    constexpr Color colors[] = {Color::red, Color::green, Color::blue};
    spectrum->SetPixels(colors);
    spectrum->Apply();
    return spectrum;
}

}  // namespace

// The built spectrum is stored through the reference, so the caller's next call reuses it.
void SetChromaticAberration(Material& material, float intensity, Shared<Texture>& spectralLut) {
    if (!spectralLut) spectralLut = MakeSpectrum();
    material.SetFloat(LocalShaderIDs::ChromaticAberration_Amount, intensity * 0.05f);
    material.SetTexture(LocalShaderIDs::ChromaticAberration_SpectralLut, spectralLut);
}

}  // namespace rail
