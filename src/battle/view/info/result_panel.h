#pragma once

#include "battle/view/widget_parts.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {
class Image;
class VideoPlayer;
}  // namespace rail::engine

namespace rail::battle {

// A plain result panel: a video for a win, a picture for a loss, and a button to the main scene. The battle keeps it
// hidden; a script may show it.
class ResultTest final : public engine::Behaviour {
public:
    void ShowResult(bool isWin);  // in place of the battle screen
    void Win();
    void Lose();
    void ReadyToClick();
    void NextClick();  // does nothing before the button has lit up
    void SetActive(bool isActive) { Owner().SetActive(isActive); }

private:
    void Awake() override;
    void LightUpButton(float seconds, engine::Ease ease);

    Ref<engine::GameObject> _lose;
    Ref<engine::VideoPlayer> _win;
    Ref<engine::Image> _nextImage;
    bool _isReady = false;
    TweenSlot _lighting;
};

}  // namespace rail::battle
