/*
 * Turns a playing audio source into moving bars. `InitPrivate` must run first: it collects the
 * children and their sizes. `Visual` then sets the source, and `FixedUpdate` reads its spectrum at
 * intervals until it stops, when the bars get their old sizes back.
 */
#include "ui/media/ui_visual_music.h"

#include <array>

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/ui/layout/layout_groups.h"
#include "engine/ui/rect_transform.h"

namespace rail::ui {

namespace {

constexpr std::size_t spectrumBands = 64;  // further bars keep their size

// Higher bands are quieter, so they are amplified more.
float SpectrumGain(std::size_t band) { return static_cast<float>(302 + 100 * band); }

}  // namespace

void UIVisualMusic::InitPrivate() {
    HOT_PATCH(UIVisualMusic, InitPrivate);
    if (auto* grid = GetComponent<engine::GridLayoutGroup>()) grid->SetEnabled(false);  // it would resize the bars
    _bars.clear();
    for (int i = 0; i < GetTransform().ChildCount() && _bars.size() < spectrumBands; ++i) {
        // A child without this component takes no band, so the bars after it move up by one.
        if (auto* bar = GetTransform().GetChild(i).GetComponent<engine::RectTransform>()) {
            _bars.push_back({.rectangle = bar, .restingSize = bar->SizeDelta()});
        }
    }
    _isVisual = false;
    _timer = 0;
    UIBase::InitPrivate();
}

void UIVisualMusic::Visual(engine::AudioSource* audioSource) {
    HOT_PATCH(UIVisualMusic, Visual, audioSource);
    _audioSource = audioSource;
    // Null leaves the flag as it is: the next `FixedUpdate` then finds no source and restores the
    // bars.
    if (audioSource != nullptr) _isVisual = true;
}

void UIVisualMusic::FixedUpdate() {
    if (!_isVisual) return;
    if (_audioSource && _audioSource->IsPlaying()) {
        // With `rate` 0.1 and steps of 0.03 the timer goes 0.07, 0.04, 0.01, -0.02, so the
        // spectrum is read every fourth step.
        if (_timer < 0) ShowSpectrum();
        _timer -= engine::Clock::Get().DeltaTime();
        return;
    }
    _isVisual = false;
    _timer = 0;
    for (const Bar& bar : _bars) {
        if (bar.rectangle) bar.rectangle->SetSizeDelta(bar.restingSize);
    }
}

void UIVisualMusic::ShowSpectrum() {
    _timer = rate;
    std::array<float, spectrumBands> samples;
    _audioSource->GetSpectrumData(samples);
    // `InitPrivate` stops at `spectrumBands` bars, so the index stays within `samples`.
    for (std::size_t i = 0; i < _bars.size(); ++i) {
        // A sample of 0.05 becomes 15.1 in band 0 (gain 302) and 65.1 in band 10 (gain 1302), both
        // within the default limits.
        const float height = engine::Clamp(samples[i] * SpectrumGain(i), minHeight, maxHeight);
        if (_bars[i].rectangle) _bars[i].rectangle->SetSizeDelta({_bars[i].restingSize.x, height});
    }
}

}  // namespace rail::ui
