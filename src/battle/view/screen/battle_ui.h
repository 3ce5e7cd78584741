#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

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
#include "battle/view/screen/trail_creator.h"
#include "battle/view/screen/tutorial_overlays.h"
#include "data/framework/named.h"
#include "records/enum_ui.h"
#include "ui/media/ui_video.h"

namespace rail::battle {

class IScreenShakes;
class PlayerBuffDes;

// The battle screen: a front for parts that each do one job. It builds them on the nodes of one template, steps them
// once per fixed step, also while the battle is paused, and offers their operations to scripts. The parts poll the
// simulation, which never waits for them.
class BattleUI final : public Object {
    // Declared first, since the parts are built on them.
    Ref<engine::Transform> _main, _cardArea;

public:
    using Callback = std::function<void()>;
    using Status = Enum_UI::BattleUIStatus;
    using Vector3 = engine::Vector3;

    // The banners move to `bannerParent`, above the panels.
    BattleUI(engine::GameObject& main, const engine::GameObject& cardPrefab, engine::Transform& bannerParent);
    void Destroy();  // also its objects

    void InitCardView();  // once the player's characters exist
    void Update();
    void ChangeStatus(Status status) { _status = status; }
    void FightStart();
    void FightEnd();  // locks the hand; a pressed card stays pressed
    void SetActive(bool isActive) { _main->Owner().SetActive(isActive); }
    void PlayAnimation(std::string_view animationName) { PlayState(_main->Owner(), animationName); }

    // Playing a card
    void HandCardMouseDownCallBack(CardWidget& card) { cardUse.HandCardMouseDownCallBack(card); }
    void SetCardPress(CardWidget* card) { cardUse.SetCardPress(card); }
    void SetCardChosen(CardWidget* card) { cardUse.SetCardChosen(card); }
    void UpdateUseCard() { cardUse.UpdateUseCard(); }
    void RestoreChosenCard() { cardUse.RestoreChosenCard(); }
    void CheckPressedCardDestroy(const CardProperty& card);  // it leaves the hand
    void CardAISetCardPress(CardWidget* card) { cardUse.CardAISetCardPress(card); }
    void CardAppear(CardWidget* card) { cardUse.CardAppear(card); }
    void CardDisappear(CardWidget* card) { cardUse.CardDisappear(card); }
    void SetLeaderCardPosition(engine::Vector2 pointer) { cardUse.SetLeaderCardPosition(pointer); }
    void SetAtkArea(bool isActive, const AreaSign& area = {}, const std::vector<Unit*>& targetList = {}) {
        cardUse.signs().SetAtkArea(isActive, area, targetList);
    }
    void SetAllySelectEffect(bool isActive, float x, float y, float z, Named<Enum_Cards::Color> cardColor) {
        cardUse.signs().SetAllySelectEffect(isActive, {x, y, z}, cardColor);
    }
    bool IsInCancelArea(engine::Vector2 position) const { return cardUse.IsInCancelArea(position); }
    Vector3 GetCardPosition() const;  // the pointer's, from the hand's node
    // By x, then by z: 1 if `a` comes after `b`, -1 if before.
    std::int32_t SortTargetByXZ(const Unit& a, const Unit& b) const;

    // A card's description. Null stands for the pressed card.
    void OpenCardDes(CardProperty* card, float offsetX, float offsetY);
    void CardAIShowCardDes(CardProperty* card) { OpenCardDes(card, 0, 0); }
    void CloseCardDes() { description.CloseCardDes(); }
    std::vector<std::int32_t> GetCardSystemData(const CardProperty* first) const {
        return CardDescription::GetCardSystemData(first);
    }

    // The hand. Widgets show copies of the cards that they are given.
    void RefreshCardView() { hand.RefreshCardView(); }
    void HandCardPositionHandler() { hand.HandCardPositionHandler(cardUse.PressedCard()); }
    void HandleCardCooldown() { hand.HandleCardCooldown(Team(), cardUse.PressedCard()); }
    CardWithCost* CreateHandCard(CardProperty& card, Vector3 position, Vector3 rotation, Vector3 scale, bool isActive);
    CardWithCost* CreateTweenCard(CardProperty& card, Vector3 position, Vector3 rotation, Vector3 scale, bool isActive);
    void RemoveCardFromHand(CardWithCost& card);
    void ReleaseAllCards() { hand.ReleaseAllCards(); }
    void SetLeaderCardEnable(bool isShown) { hand.leaderCard().SetActive(isShown); }
    CardWithCost* GetCard(std::int32_t cardIndex) const { return hand.GetCard(cardIndex); }
    CardWithCost* GetHandCardNodeByHandUniqueIndex(std::int32_t id) const { return hand.FindByUniqueId(id); }
    CardWidget* WidgetOf(const CardProperty& card) const;  // of a card in the hand or the leader's slot
    bool IsBanCardView(const CardWidget& card) const { return hand.IsBanCardView(card); }

    // Changes to one card. Those that take a unique id ignore one that no widget has.
    void AddCardEffect(CardWidget& card, std::int32_t effectId, Enum_Cards::CardEffect effectType) {
        card.AddCardEffect(effectId, effectType);
    }
    void ClearCardTween(CardWithCost& card) { card.ClearTween(); }
    void SetCardViewEffect(std::int32_t handCardUniqueId, std::int32_t effectId, bool isActive, bool isLeaderCard);
    void SyncCardViewTag(std::int32_t handCardUniqueId, const Card& from);
    // Adds the buff to the widget's copy of the card, or dispels what a "CardViewBuffDispelBuffById" names.
    void SyncCardViewBuff(std::int32_t handCardUniqueId, BuffBase& buff, bool isAddBuff);
    void handCardAddBuff(std::int32_t handCardUniqueId);  // only the card's pulse

    // Cards in flight
    void AddCardViewOperation(const CardViewRequest& request) { queue.AddCardViewOperation(request); }
    void UpdateCardViewOperation() { queue.UpdateCardViewOperation(); }
    void CardTweeningFinish(CardWithCost& card) { hand.Recycle(card); }
    void CardTweeningFinishToDeck(CardWithCost& card) { hand.Recycle(card); }  // the deck has no effect
    void CardTweeningFinishToGrave(CardWithCost& card) { queue.CardTweeningFinishToGrave(card); }
    void CardTweeningFinishDestroy(CardWithCost& card) { queue.CardTweeningFinishDestroy(card); }

    // Piles and bars
    void SetDrawCardCDPercent(float percent) { piles.SetDrawCardCDPercent(Team(), percent); }
    void ShowGraveEffect() { piles.ShowGraveEffect(); }
    void RefreshMaxCost() { cost.RefreshMaxCost(Team()); }
    void RefreshCostView() { cost.RefreshCostView(Team()); }
    void SetCostUseSign(bool isActive, std::int32_t units) { cost.SetCostUseSign(isActive, units); }
    void AddEnergyBarEffect(EffectBase& effect) const { cost.energyBar().AddEffect(effect); }
    void AddEnergyBarEffectTop(EffectBase& effect) const;
    float GetEnergyBarPercent() const { return cost.energyBar().GetEnergyBarPercent(); }
    float GetBarWidth() const { return cost.energyBar().barWidth(); }

    // Buttons
    void SetBtnState(bool isActivePauseBtn, bool isActiveDeckBtn, bool isActiveDiscardBtn, bool isActiveWeatherBtn,
                     bool isActiveEnvironmentBtn, bool isActiveSubUIBtn);
    void SetBtnRefreshCD(float percent) { buttons.SetBtnRefreshCD(percent); }
    void BtnDiscardClick() { buttons.BtnDiscardClick(); }
    bool CardAIBtnDiscard() { return buttons.CardAIBtnDiscard(); }
    void BtnConfigClick() { buttons.BtnConfigClick(); }
    void QuitConfirm() { buttons.Resume(); }  // the pause panel decides what else happens
    void QuitCancel() { buttons.Resume(); }
    void BtnAutoBattleClick() { buttons.BtnAutoBattleClick(); }
    void RefreshAutoBattleBtn() { buttons.RefreshAutoBattleBtn(); }
    void DeckBtnOnClick() { buttons.DeckBtnOnClick(); }
    void SubUIBtnOnClick() { buttons.SubUIBtnOnClick(); }
    void PlayerBuffShowDesOn() { ShowPlayerBuffDes(true); }
    void PlayerBuffShowDesOff() { ShowPlayerBuffDes(false); }

    // Sounds
    void AddBattleUISound(const BattleUISoundFVO& sound) { sounds.AddBattleUISound(sound); }
    void ExcuteSound() { sounds.ExcuteSound(); }
    void PlaySoundCardLeaveDeck() { sounds.PlaySoundCardLeaveDeck(); }
    void PlaySoundCardToHand() { sounds.PlaySoundCardToHand(); }
    void PlaySoundCardToGrave() { sounds.PlaySoundCardToGrave(); }
    void PlaySoundCardRefresh() { sounds.PlaySoundCardRefresh(); }
    void PlaySoundCardDropButton() { sounds.PlaySoundCardDropButton(); }

    // Tutorials; see `TutorialOverlays`.
    void SetScreenDark(double x, double y, double h, double w, bool isCircular, std::int32_t sortingOrder) {
        overlays.SetScreenDark(x, y, h, w, isCircular, sortingOrder);
    }
    void SetScreenDarkWithCard(double offsetX, double offsetY, double h, double w, std::int32_t iCardIndex,
                               bool isCircle, std::int32_t sortingOrder) {
        overlays.SetScreenDarkWithCard(offsetX, offsetY, h, w, iCardIndex, isCircle, sortingOrder);
    }
    void SetScreenNormal() { overlays.SetScreenNormal(); }
    Shared<engine::Tween> SetTipsShow(const String& text, std::int32_t tIndex, bool isDoTween, float speed,
                                      Callback action, std::int32_t soundId) {
        return overlays.SetTipsShow(text, tIndex, isDoTween, speed, std::move(action), soundId);
    }
    void HideTips(bool isHideAll) { overlays.HideTips(isHideAll); }
    void SetFingerShow(std::int32_t fIndex) { overlays.SetFingerShow(fIndex); }
    void SetFingerHide() { overlays.SetFingerHide(); }
    void DragFinger(bool isActive, std::int32_t cardIndex, float endX, float endY, float duration) {
        overlays.DragFinger(isActive, cardIndex, endX, endY, duration);
    }
    void ClickTip(bool isActive, bool isLoop, float posX, float posY) {
        overlays.ClickTip(isActive, isLoop, posX, posY);
    }
    void CreateGroundArea(float x, float scalex) { overlays.CreateGroundArea(x, scalex); }
    void ShowGroundArea(bool show) { overlays.ShowGroundArea(show); }
    void DestroyGuildanceArea() { overlays.DestroyGuildanceArea(); }
    void SetCardDisable(std::int32_t handIndex, bool allowsLeader) { overlays.SetCardDisable(handIndex, allowsLeader); }
    void SetCardEnable() { overlays.SetCardEnable(); }
    void ShowHandCard(std::int32_t handCardUniqueId, float posX, float posY, float scaleX, float scaleY, float offsetX,
                      float offsetY) {
        overlays.ShowHandCard(handCardUniqueId, posX, posY, scaleX, scaleY, offsetX, offsetY);
    }
    void ShowHandCardOver(std::int32_t handCardUniqueId, Callback callback) {
        overlays.ShowHandCardOver(handCardUniqueId, std::move(callback));
    }
    void SetGiudeChooseCardId(std::int32_t id) { choice.SetGuideCardId(id); }
    void ChooseCardByIndex(std::int32_t index) { choice.ChooseCardByIndex(index); }

    // The skill video
    void PlaySkillVideo(const String& path, ui::VideoOptions options);
    void SkillVideoFade(std::int32_t duration, float finalAlpha, float startAlpha, Callback action);
    void CloseSkillVideo();
    ui::UIVideo& skillVideo() const { return *_skillVideo; }

    engine::Transform& Node() const { return *_main; }
    // Below the screen, or below the open panel of that name. Null if there is none.
    engine::Transform* GetNodeByName(std::string_view panelName, std::string_view name) const;
    Status status() const { return _status; }

    // In the order of construction.
    ScreenSounds sounds;
    CardDescription description;
    CostView cost;
    CardPiles piles;
    HandView hand;
    PanelChooseCard choice;
    CardUse cardUse;
    BattleUITrailCreator trailCreator;
    CardViewQueue queue;
    ScreenButtons buttons;
    TutorialOverlays overlays;
    BuffCountMain buffCounts;
    DamageCount damageCount;
    CutInController cutInController;
    BattleUIEnvironment environment;
    BattleUICoreBuff coreBuff;
    TimerAndWave timerAndWave;
    Ref<PlayerBuffDes> playerBuffDes;  // null unless a script attaches one

private:
    static TeamData& Team();  // the player's; throws before there is one
    void UpdateChoice(TeamData& team);
    void UpdateStatus();
    void ShowPlayerBuffDes(bool isShown) const;
    void HandleTouch();
    void Shake();

    Ref<ui::UIVideo> _skillVideo;
    const IScreenShakes* _shakes = nullptr;
    engine::Vector3 _battleUIPosition;  // without a shake
    Status _status = Status::Invisible;
    std::int32_t _uiStartInIndex = 60;  // steps until it is ready
};

}  // namespace rail::battle
