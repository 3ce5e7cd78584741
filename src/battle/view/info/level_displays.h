#pragma once

// The small displays of the level: its clock, its wave, and its core buff.

#include <cstdint>

#include "battle/view/widget_parts.h"

namespace rail::battle {

// The screen feeds it in every step; a text is rewritten only when it changes.
class TimerAndWave {
public:
    void Init(engine::Transform& transform);

    // Below 1 there is no maximum. With one, the clock counts down.
    void SetTimeMax(std::int32_t frames) { _timeMax = frames; }
    void SetWaveMax(std::int32_t waves);
    void SetTime(std::int32_t time);  // in battle frames
    void SetWave(std::int32_t wave);

private:
    Ref<engine::TextGraphic> _timer, _wave;
    std::int32_t _timeMax = -1;
    std::int32_t _waveMax = -1;
    std::int64_t _shownSeconds = -1;
    std::int32_t _shownWave = -1;
};

// The buff that a level of the type "Core" counts. Its texts are in tables that the scripts define.
class BattleUICoreBuff {
public:
    void Init(engine::Transform& tf);

    void InitCoreBuffView();
    void RefreshCount();

private:
    void SetText(std::string_view child, const String& text);

    Ref<engine::Transform> _root, _buffCountItem;
};

}  // namespace rail::battle
