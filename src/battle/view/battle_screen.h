#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "engine/math/vector.h"

namespace rail {
class Class;
class WeatherBaseCA;
}  // namespace rail

namespace rail::engine {
class Transform;
}

namespace rail::battle {

class BossStatus;
class CardProperty;
class EffectBase;
struct CardViewRequest;

// The battle screen as the simulation sees it. This class shows nothing and serves battles without views; the real
// screen derives from it.
class BattleScreen : public ManagerBase {
public:
    static constexpr std::string_view busName = "BattleUIManager";

    virtual void InitUI() {}
    virtual void InitCardView() {}
    virtual void InitCoreBuffView() {}
    virtual void OpenPanel(std::string_view /*prefabUrl*/, const String& /*initParam*/) {}

    virtual void PlayAnimation(std::string_view /*name*/) {}
    virtual void AddCardViewOperation(const CardViewRequest&) {}
    virtual void RestoreChosenCard() {}  // puts the card that the player holds back into the hand
    virtual void RefreshCoreBuffCount() {}

    virtual void CheckPressedCardDestroy(CardProperty&) {}      // ends the press of a card that leaves the hand
    virtual void CardAISetCardPress(CardProperty*) {}           // marks the card AI's pick; null clears the mark
    virtual bool IsDiscardBtnActive() const { return true; }    // tutorials switch the button off
    virtual std::int32_t ShuffleCardMax() const { return 20; }  // how many cards of a shuffle are animated

    virtual void SetWeatherUIActive(bool /*isActive*/) {}
    virtual void SetWeatherUIDetails(const WeatherBaseCA* /*weather*/, bool /*isNormal*/) {}  // null clears the slot

    // Places for effects
    virtual void AddEnergyBarEffect(EffectBase&) {}
    virtual void AddEnergyBarEffectTop(EffectBase&) {}
    virtual float GetEnergyBarPercent() const { return 0; }
    virtual float GetBarWidth() const { return 0; }
    virtual void AddCutIn(EffectBase& /*cutIn*/) {}  // always a `CutInEffect`
    virtual engine::Transform* MainNode() const { return nullptr; }
    virtual engine::Transform* GetNodeByName(std::string_view /*panelName*/, std::string_view /*name*/) const {
        return nullptr;
    }

    // Returns false when the video can't be played; `onComplete` is then never called.
    virtual bool PlaySkillVideo(const String& /*path*/, bool /*isLoop*/, std::function<void()> /*onComplete*/) {
        return false;
    }
    virtual void SkillVideoFade(std::int32_t /*frames*/, float /*finalAlpha*/, float /*startAlpha*/,
                                std::function<void()> /*onComplete*/) {}
    virtual void CloseSkillVideo() {}

    virtual void SetActive(bool /*isActive*/) {}
    virtual void GameOver(bool /*isWin*/) {}

    // The scene's nodes for what floats above the units. Each is found or made on first use.
    engine::Transform& hpBarArea();
    engine::Transform& battleInfoAreaNA();
    engine::Transform& battleInfoAreaComboNumber();
    engine::Transform& BattleTagArea();

    BossStatus* ClaimBossStatus();  // marks the first free display as used; null when all are taken
    std::vector<Ref<BossStatus>> bossStatusList;
    std::set<std::pair<std::string, const Class*>> missingAssets;  // see `IsKnownMissing`

    static void PauseTweens(bool isPause);

    // The player's preferences
    static void StoreCardAIChoice(bool isOn);
    static bool IsDiscardTipSwitchedOff();
    static bool AreSkillVideosSkipped();
    static void StoreWeather(std::int32_t id, bool isSecond);  // for the scenes after the battle

private:
    Ref<engine::Transform> _hpBarArea, _battleInfoAreaNA, _battleInfoAreaComboNumber, _battleTagArea;
};

}  // namespace rail::battle
