#pragma once

#include <memory>
#include <string_view>

#include "battle/view/battle_screen.h"
#include "battle/view/info/result_panel.h"
#include "ui/media/ui_video.h"
#include "ui/panels/panel_root.h"

namespace rail::battle {

class BattleUI;
class CutinUnit;
class ResultTest;

// Loads the battle screen and passes the simulation's calls on to its parts. It is also the panel of the screen's UI
// components. If the screen's template or the card's is missing, the battle runs without a screen.
class BattleUIManager final : public BattleScreen, public ui::IPanelRoot, public ui::SkillVideoScreen {
public:
    using BattleScreen::busName;

    BattleUIManager();
    ~BattleUIManager() override;
    void Destroy() override;

    void InitUI() override;
    // Below the canvas. Logs and returns null if there is no such template.
    engine::GameObject* InstantiateNewUI(std::string_view prefabUrl);
    void InitCardView() override;
    void InitCoreBuffView() override;
    void OpenPanel(std::string_view prefabUrl, const String& initParam) override;
    void PlayAnimation(std::string_view animation) override;
    void SetActive(bool isActive) override;
    void GameOver(bool isWin) override;

    void AddCardViewOperation(const CardViewRequest& request) override;
    void RestoreChosenCard() override;
    void CheckPressedCardDestroy(CardProperty& card) override;
    void CardAISetCardPress(CardProperty* card) override;
    bool IsDiscardBtnActive() const override;

    void RefreshCoreBuffCount() override;
    void SetWeatherUIActive(bool isActive) override;
    void SetWeatherUIDetails(const WeatherBaseCA* weather, bool isNormal) override;
    void AddEnergyBarEffect(EffectBase& effect) override;
    void AddEnergyBarEffectTop(EffectBase& effect) override;
    float GetEnergyBarPercent() const override;
    float GetBarWidth() const override;
    void AddCutIn(EffectBase& cutIn) override;
    engine::Transform* MainNode() const override;
    engine::Transform* GetNodeByName(std::string_view panel, std::string_view node) const override;

    bool PlaySkillVideo(const String& path, bool isLoop, std::function<void()> onComplete) override;
    void SkillVideoFade(std::int32_t frames, float finalAlpha, float startAlpha,
                        std::function<void()> onComplete) override;
    void CloseSkillVideo() override;
    std::optional<engine::Vector2> BattleScreenSize() const override;

    String panelName() const override { return "BattleUIManager"; }
    Object& RootObject() override { return *this; }
    BattleUI* battleUI() const { return _battleUI.get(); }  // null without a screen
    CutinUnit* cutin() const { return _cutin.get(); }
    ResultTest* result() const { return _result.Get(); }

private:
    void BuildScreen();

    std::unique_ptr<BattleUI> _battleUI;
    std::unique_ptr<CutinUnit> _cutin;
    Ref<ResultTest> _result;
    Ref<engine::GameObject> _panelParent;
};

}  // namespace rail::battle
