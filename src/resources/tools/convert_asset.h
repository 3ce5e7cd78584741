#pragma once

#include "base/object/ref.h"
#include "engine/render/post_profile.h"
#include "engine/scene/behaviour.h"

namespace rail {

class Bloom;
class ColorGradingEffect;
class Vignette;

// Copies a post-processing profile's values to the matching camera effects on its object, so that locations authored
// with a profile look the same.
class ConvertAsset final : public engine::Behaviour {
public:
    const Shared<engine::PostProfile>& profile() const { return _profile; }
    void SetProfile(const Shared<engine::PostProfile>& profile);
    void Refresh();

    void SetBloom(const engine::BloomSettings* b);
    void SetColorGradingEffect(const engine::ColorGradingSettings* b);
    void SetVignette(const engine::VignetteSettings* b);

protected:
    void OnEnable() override;

private:
    Shared<engine::PostProfile> _profile;
    Ref<Bloom> bloom;
    Ref<ColorGradingEffect> colorGrading;
    Ref<Vignette> vignette;
};

}  // namespace rail
