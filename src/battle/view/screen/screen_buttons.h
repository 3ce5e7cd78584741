#pragma once

#include "battle/view/held_product.h"
#include "engine/scene/game_object.h"

namespace rail {
class EventManager;
}

namespace rail::engine {
class Image;
}

namespace rail::battle {

class ScreenSounds;
class TeamData;

// Discard, pause, automatic battle, the deck and the sub-panel.
class ScreenButtons final : public Object {
public:
    ScreenButtons(engine::Transform& screen, ScreenSounds& sounds);
    ~ScreenButtons() override;

    void Update(const TeamData& team);
    void SetBtnRefreshCD(float percent);  // of the discard button: 1 just after a discard, 0 when it is ready

    void BtnDiscardClick() const;   // the team decides whether it is ready
    bool CardAIBtnDiscard() const;  // only queues the discard; returns false if the button is off
    void BtnConfigClick() const;    // pauses the battle behind its panel
    void Resume() const;
    void BtnAutoBattleClick();
    void RefreshAutoBattleBtn();  // asks the scripts whether automatic battle is allowed
    void DeckBtnOnClick() const;
    void SubUIBtnOnClick() const;

    void ShowPauseBtn(bool isShown) const { _pauseBtn->SetActive(isShown); }
    void ShowSubUIBtn(bool isShown) const { _btnSubUI->SetActive(isShown); }
    void ShowCubeBtn(bool isShown) const { _btnCube->SetActive(isShown); }

    bool isActiveDiscardBtn = true;  // tutorials clear these
    bool isActiveDeckBtn = true;

private:
    void DiscardClickCallBack();  // the team has discarded its hand
    void ShowAutoBattleState() const;

    ScreenSounds& _sounds;
    Ref<EventManager> _eventManager;
    Ref<engine::Transform> _btnDiscard;
    Ref<engine::Image> _btnDiscardCD;
    Ref<engine::GameObject> _pauseBtn, _btnSubUI, _btnCube;
    Ref<engine::GameObject> _btnAutoBattleOn, _btnAutoBattleOff, _btnAutoBattleDisable;
    ReadyGlow _discardGlow;
    bool _isAutoBattleAvailable = false;
};

}  // namespace rail::battle
