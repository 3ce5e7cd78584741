/*
 * Shows the end of a battle and leads on to the main scene. ShowResult hides the battle screen and
 * takes the win or loss branch; each turns on its own part and starts a colour tween on the Next
 * button. When the tween completes, ReadyToClick shows the button and sets the flag without which
 * NextClick ignores clicks.
 */
#include "battle/view/info/result_panel.h"

#include "battle/flow/battle_peers.h"
#include "battle/view/battle_screen.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/media/video_player.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"

namespace rail::battle {

void ResultTest::Awake() {
    _lose = &RequireNode(GetTransform(), "Lose").Owner();
    _win = &RequirePart<engine::VideoPlayer>(GetTransform(), "Win");
    _nextImage = &RequirePart<engine::Image>(GetTransform(), "Next");
    // Black is the starting point for LightUpButton, which tweens from the image's current colour
    // to white.
    _nextImage->SetColor(engine::Color::black);
    RequirePart<engine::Button>(_nextImage->GetTransform()).onClick.Add(*this, [this] { NextClick(); });
    for (engine::GameObject* part : {&*_lose, &_win->Owner(), &_nextImage->Owner()}) part->SetActive(false);
}

void ResultTest::ShowResult(bool isWin) {
    HOT_PATCH(ResultTest, ShowResult, isWin);
    // There may be no battle screen; the result is shown all the same.
    if (Peers().screen != nullptr) Peers().screen->SetActive(false);
    isWin ? Win() : Lose();
}

void ResultTest::Win() {
    HOT_PATCH(ResultTest, Win);
    SetActive(true);
    _win->Owner().SetActive(true);
    _win->Play();
    LightUpButton(2, engine::Ease::InOutBack);
}

void ResultTest::Lose() {
    HOT_PATCH(ResultTest, Lose);
    SetActive(true);
    _lose->SetActive(true);
    LightUpButton(1, engine::Ease::InElastic);
}

void ResultTest::LightUpButton(float seconds, engine::Ease ease) {
    engine::Image& button = *_nextImage;
    const auto lighting = engine::TweenTo<engine::Color>(
        &button, [&button] { return button.GetColor(); }, [&button](engine::Color now) { button.SetColor(now); },
        engine::Color::white, seconds);
    // The button becomes usable only when this fires: after 2 seconds for a win, 1 for a loss.
    _lighting.Start(lighting, ease).onComplete = [this] { ReadyToClick(); };
}

void ResultTest::ReadyToClick() {
    _nextImage->Owner().SetActive(true);
    _isReady = true;
}

void ResultTest::NextClick() {
    HOT_PATCH(ResultTest, NextClick);
    if (_isReady) CBus::Instance().ChangeScene("Main");
}

}  // namespace rail::battle
