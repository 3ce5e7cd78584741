#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "battle/view/cards/card_view_queue.h"
#include "battle/view/cards/choice_panel.h"
#include "battle/view/cards/hand_view.h"
#include "battle/view/info/counters.h"
#include "battle/view/info/cut_ins.h"
#include "battle/view/info/level_displays.h"
#include "battle/view/info/weather_widgets.h"
#include "battle/view/screen/card_description.h"
#include "battle/view/screen/card_piles.h"
#include "battle/view/screen/card_use.h"
#include "battle/view/screen/cost_view.h"
#include "battle/view/screen/screen_buttons.h"
#include "battle/view/screen/screen_sounds.h"
#include "battle/view/screen/tutorial_overlays.h"
#include "records/enum_ui.h"
#include "ui/media/ui_video.h"

namespace rail::battle {

class IScreenShakes;

// The battle screen: it builds its parts on the nodes of one template, and steps them once per fixed step, also while
// the battle is paused. The parts poll the simulation, which never waits for them.
class BattleUI final : public Object {
    // Declared first, since the parts are built on them.
    Ref<engine::Transform> _main, _cardArea;

public:
    // The banners move to `bannerParent`, above the panels.
    BattleUI(engine::GameObject& main, const engine::GameObject& cardPrefab, engine::Transform& bannerParent);
    void Destroy();  // also its objects

    void InitCardView();  // once the player's characters exist
    void Update();
    void SetActive(bool isActive) { _main->Owner().SetActive(isActive); }
    void PlayAnimation(std::string_view animationName) { PlayState(_main->Owner(), animationName); }
    void SetBtnState(bool isActivePauseBtn, bool isActiveDeckBtn, bool isActiveDiscardBtn, bool isActiveWeatherBtn,
                     bool isActiveEnvironmentBtn, bool isActiveSubUIBtn);
    void AddEnergyBarEffectTop(EffectBase& effect) const;

    void PlaySkillVideo(const String& path, ui::VideoOptions options);
    void SkillVideoFade(std::int32_t duration, float finalAlpha, float startAlpha, std::function<void()> action);
    void CloseSkillVideo();

    engine::Transform& Node() const { return *_main; }
    // Below the screen, or below the open panel of that name. Null if there is none.
    engine::Transform* GetNodeByName(std::string_view panelName, std::string_view name) const;
    CardWidget* WidgetOf(const CardProperty& card) const;  // of a card in the hand or the leader's slot
    ui::UIVideo& skillVideo() const { return *_skillVideo; }
    Enum_UI::BattleUIStatus status() const;

    // In the order of construction.
    ScreenSounds sounds;
    CardDescription description;
    CostView cost;
    CardPiles piles;
    HandView hand;
    PanelChooseCard choice;
    CardUse cardUse;
    CardViewQueue queue;
    ScreenButtons buttons;
    TutorialOverlays overlays;
    BuffCountMain buffCounts;
    DamageCount damageCount;
    CutInController cutInController;
    BattleUIEnvironment environment;
    BattleUICoreBuff coreBuff;
    TimerAndWave timerAndWave;

private:
    void OpenRequestedChoice(TeamData& team);
    void FollowFightState();
    void HandleTouch();
    void Shake();

    Ref<ui::UIVideo> _skillVideo;
    const IScreenShakes* _shakes = nullptr;
    engine::Vector3 _battleUIPosition;  // without a shake
    std::int32_t _updateCount = 0;
};

}  // namespace rail::battle
