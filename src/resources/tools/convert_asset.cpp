/*
 * Copies the settings of a profile into the effects found on the same object. OnEnable looks the
 * effects up and SetProfile stores a new profile; both then call Refresh, which hands each
 * settings block to its setter. A setter does nothing when its effect or its settings are absent.
 */
#include "resources/tools/convert_asset.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "resources/effects/bloom.h"
#include "resources/effects/color_grading_effect.h"
#include "resources/effects/vignette.h"

namespace rail {

using namespace engine;

void ConvertAsset::SetProfile(const Shared<PostProfile>& profile) {
    _profile = profile;
    Refresh();
}

void ConvertAsset::OnEnable() {
    bloom = GetComponent<Bloom>();
    colorGrading = GetComponent<ColorGradingEffect>();
    vignette = GetComponent<Vignette>();
    Refresh();
}

void ConvertAsset::Refresh() {
    HOT_PATCH(ConvertAsset, Refresh);
    // Without a profile the effects keep the values they last had; nothing is reset.
    if (!_profile) return;
    SetBloom(_profile->bloom.Get());
    SetColorGradingEffect(_profile->colorGrading.Get());
    SetVignette(_profile->vignette.Get());
}

void ConvertAsset::SetBloom(const BloomSettings* b) {
    HOT_PATCH(ConvertAsset, SetBloom, b);
    if (!bloom || b == nullptr) return;
    // The cast limits the assignment to the BloomLook part, so the texture needs its own copy.
    static_cast<BloomLook&>(*bloom) = *b;
    bloom->dirtTexture = b->dirtTexture;
}

void ConvertAsset::SetColorGradingEffect(const ColorGradingSettings* b) {
    HOT_PATCH(ConvertAsset, SetColorGradingEffect, b);
    if (!colorGrading || b == nullptr) return;
    static_cast<GradingLook&>(*colorGrading) = *b;
    colorGrading->postExposure = b->postExposure;
    // Comes after the copies so that it runs with the new values in place.
    colorGrading->DirectCatchSpline();
}

void ConvertAsset::SetVignette(const VignetteSettings* b) {
    if (vignette && b != nullptr) static_cast<VignetteLook&>(*vignette) = *b;
}

}  // namespace rail
