#pragma once

#include "engine/media/audio.h"
#include "ui/components/ui_asset_view.h"

namespace rail::ui {

// A panel's own sound: a copy of the template at `resPath`, which has an audio source.
class UISound final : public UIAssetView {
public:
    void LoadDefaultRes() override;
    void ReleaseRes() override;

    void SetSoundPrefab(const String& path);  // a template that isn't found leaves the component silent
    void Play();
    void Stop();

private:
    Ref<engine::GameObject> _soundPrefab;
    Ref<engine::AudioSource> _audioSource;
};

}  // namespace rail::ui
