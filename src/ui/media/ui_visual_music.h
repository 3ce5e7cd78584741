#pragma once

#include <vector>

#include "engine/media/audio.h"
#include "ui/components/ui_base.h"

namespace rail::ui {

// Shows the spectrum of an audio source as the heights of its children, lowest band first.
class UIVisualMusic final : public UIBase {
public:
    void InitPrivate() override;
    void Visual(engine::AudioSource* audioSource);  // until it stops playing; null stops at once

    float rate = 0.1f;  // seconds between updates
    float maxHeight = 150;
    float minHeight = 10;

private:
    struct Bar {
        Ref<engine::RectTransform> rectangle;
        engine::Vector2 restingSize;
    };

    void FixedUpdate() override;
    void ShowSpectrum();

    std::vector<Bar> _bars;
    Ref<engine::AudioSource> _audioSource;
    bool _isVisual = false;
    float _timer = 0;
};

}  // namespace rail::ui
