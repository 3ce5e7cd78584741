#include "battle/view/screen/screen_classes.h"

#include <utility>

#include "base/registry/class_builder.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/flow_classes.h"
#include "battle/units/unit.h"
#include "battle/view/info/result_panel.h"
#include "battle/view/screen/battle_ui.h"
#include "battle/view/screen/battle_ui_manager.h"
#include "battle/view/screen/mouse_manager.h"
#include "engine/render/sprite_renderer.h"

namespace rail::battle {

namespace {

// Scripts call the operations of the screen's parts on the screen itself.
template <auto part, auto operation>
struct PartCall;

template <class Part, Part BattleUI::*part, class R, class... A, R (Part::*operation)(A...)>
struct PartCall<part, operation> {
    static R Call(BattleUI& screen, A... arguments) { return (screen.*part.*operation)(std::forward<A>(arguments)...); }
};

template <class Part, Part BattleUI::*part, class R, class... A, R (Part::*operation)(A...) const>
struct PartCall<part, operation> {
    static R Call(BattleUI& screen, A... arguments) { return (screen.*part.*operation)(std::forward<A>(arguments)...); }
};

template <auto operation>
constexpr auto onOverlays = &PartCall<&BattleUI::overlays, operation>::Call;
template <auto operation>
constexpr auto onButtons = &PartCall<&BattleUI::buttons, operation>::Call;

void ResumeFromPausePanel(BattleUI&) { Peers().control->Pause(false); }

void PlaySkillVideoFromScript(BattleUI& screen, const String& path, bool isLoop, bool isPause, bool isStopBGM,
                              std::function<void()> completeCallBack, bool isActiveAfterPrepared,
                              std::function<void()> prepareCallBack) {
    screen.PlaySkillVideo(path, {isLoop, isPause, isStopBGM, std::move(completeCallBack), isActiveAfterPrepared,
                                 std::move(prepareCallBack)});
}

void PulseHandCard(BattleUI& screen, std::int32_t handCardUniqueId) {
    if (CardWithCost* card = screen.hand.FindByUniqueId(handCardUniqueId))
        card->StartMove({{CardStep::Pulse}}, screen.piles.zones(), {});
}

void DescribeScreenFront(ClassRegistry& classes) {
    using C = BattleUI;
    using O = TutorialOverlays;
    classes.Add<C>("BattleUI")
        .Property(
            "main", +[](const C& screen) { return &screen.Node().Owner(); })
        .Property("status", &C::status)
        .Property(
            "leaderCard", +[](const C& screen) { return &screen.hand.leaderCard(); })
        .Property(
            "pressedCard", +[](const C& screen) { return screen.cardUse.PressedCard(); })
        .Property(
            "environment", +[](const C& screen) { return const_cast<BattleUIEnvironment*>(&screen.environment); })
        .Method("SetActive", &C::SetActive)
        .Method("PlayAnimation", &C::PlayAnimation)
        .Method("SetBtnState", &C::SetBtnState)
        .Method("GetNodeByName", &C::GetNodeByName)
        .Method(
            "GetNodeByName", +[](C& screen, std::string_view name) { return screen.GetNodeByName({}, name); })
        .Method("PlaySkillVideo", PlaySkillVideoFromScript, {false, false, false, nullptr, false, nullptr})
        .Method("SkillVideoFade", &C::SkillVideoFade, {nullptr})
        .Method("CloseSkillVideo", &C::CloseSkillVideo)
        .Method(
            "AddEnergyBarEffect", +[](C& screen, EffectBase& effect) { screen.cost.energyBar().AddEffect(effect); })
        .Method("AddEnergyBarEffectTop", &C::AddEnergyBarEffectTop)
        .Method(
            "GetEnergyBarPercent", +[](C& screen) { return screen.cost.energyBar().GetEnergyBarPercent(); })
        .Method(
            "GetBarWidth", +[](C& screen) { return screen.cost.energyBar().barWidth(); })
        .Method("GetCard", &PartCall<&C::hand, &HandView::GetCard>::Call)
        .Method("IsBanCardView", &PartCall<&C::hand, &HandView::IsBanCardView>::Call)
        .Method(
            "SetLeaderCardEnable", +[](C& screen, bool isShown) { screen.hand.leaderCard().SetActive(isShown); })
        .Method("handCardAddBuff", PulseHandCard)
        .Method("RestoreChosenCard", &PartCall<&C::cardUse, &CardUse::RestoreChosenCard>::Call)
        .Method("IsInCancelArea", &PartCall<&C::cardUse, &CardUse::IsInCancelArea>::Call)
        .Method("CloseCardDes", &PartCall<&C::description, &CardDescription::CloseCardDes>::Call)
        .Method("SetGiudeChooseCardId", &PartCall<&C::choice, &PanelChooseCard::SetGuideCardId>::Call)
        .Method("ChooseCardByIndex", &PartCall<&C::choice, &PanelChooseCard::ChooseCardByIndex>::Call)
        .Method("BtnDiscardClick", onButtons<&ScreenButtons::BtnDiscardClick>)
        .Method("BtnConfigClick", onButtons<&ScreenButtons::BtnConfigClick>)
        .Method("BtnAutoBattleClick", onButtons<&ScreenButtons::BtnAutoBattleClick>)
        .Method("RefreshAutoBattleBtn", onButtons<&ScreenButtons::RefreshAutoBattleBtn>)
        .Method("DeckBtnOnClick", onButtons<&ScreenButtons::DeckBtnOnClick>)
        .Method("SubUIBtnOnClick", onButtons<&ScreenButtons::SubUIBtnOnClick>)
        .Method("QuitConfirm", ResumeFromPausePanel)
        .Method("QuitCancel", ResumeFromPausePanel)
        .Method("SetScreenDark", onOverlays<&O::SetScreenDark>)
        .Method("SetScreenDarkWithCard", onOverlays<&O::SetScreenDarkWithCard>)
        .Method("SetScreenNormal", onOverlays<&O::SetScreenNormal>)
        .Method("SetTipsShow", onOverlays<&O::SetTipsShow>, {nullptr, 0})
        .Method("HideTips", onOverlays<&O::HideTips>)
        .Method("SetFingerShow", onOverlays<&O::SetFingerShow>)
        .Method("SetFingerHide", onOverlays<&O::SetFingerHide>)
        .Method("DragFinger", onOverlays<&O::DragFinger>)
        .Method("ClickTip", onOverlays<&O::ClickTip>)
        .Method("CreateGroundArea", onOverlays<&O::CreateGroundArea>)
        .Method("ShowGroundArea", onOverlays<&O::ShowGroundArea>)
        .Method("DestroyGuildanceArea", onOverlays<&O::DestroyGuildanceArea>)
        .Method("SetCardDisable", onOverlays<&O::SetCardDisable>)
        .Method("SetCardEnable", onOverlays<&O::SetCardEnable>)
        .Method("ShowHandCard", onOverlays<&O::ShowHandCard>)
        .Method("ShowHandCardOver", onOverlays<&O::ShowHandCardOver>, {nullptr});
}

void DescribeScreenWidgets(ClassRegistry& classes) {
    using engine::Behaviour;
    classes.Add<CardWidget, Behaviour>("CardWidget").Property("cardProperty", &CardWidget::cardProperty);
    classes.Add<CardWithCost, CardWidget>("CardWithCost").Property("isTweening", &CardWithCost::isTweening);
    classes.Add<LeaderCard, CardWidget>("LeaderCard");
    classes.Add<EnergyBarSub, Behaviour>("EnergyBarSub");
    classes.Add<EnergyBar, Behaviour>("EnergyBar")
        .Field("_highLightSpeed", &EnergyBar::_highLightSpeed)
        .Field("_unitEffectMaskWidthOffset", &EnergyBar::_unitEffectMaskWidthOffset)
        .Field("_unitEffectMaskHeight", &EnergyBar::_unitEffectMaskHeight)
        .Property("barWidth", &EnergyBar::barWidth)
        .Property("costWidth", &EnergyBar::costWidth);
    using F = TargetFrameUnit;
    classes.Add<F, Behaviour>("TargetFrameUnit")
        .Field("hpColorGreen", &F::hpColorGreen)
        .Field("hpColorYellow", &F::hpColorYellow)
        .Field("hpColorRed", &F::hpColorRed)
        .Field("hpPercentYellow", &F::hpPercentYellow)
        .Field("hpPercentRed", &F::hpPercentRed)
        .Field("frontMask", &F::frontMask)
        .Field("frontColor", &F::frontColor)
        .Field("face", &F::face)
        .Field("isUseHpOffset", &F::isUseHpOffset)
        .Field("yOffset", &F::yOffset)
        .Field("iconList", &F::iconList)
        .Method("SetRole", &F::SetRole)
        .Method("SetFace", &F::SetFace)
        .Method("SetPercent", &F::SetPercent)
        .Method(
            "ShowIcon", +[](F& frame, Card*) { frame.ShowIconByIndex(0); })
        .Method("ShowIconByIndex", &F::ShowIconByIndex);
    classes.Add<AlertCircle, Behaviour>("AlertCircle").Field("follow", &AlertCircle::follow);
}

}  // namespace

void DescribeBattleScreen(ClassRegistry& classes) {
    classes.Include(DescribeBattleFlow);
    DescribeScreenFront(classes);
    DescribeScreenWidgets(classes);
    classes.Add<BattleUIManager, ManagerBase>("BattleUIManager")
        .Property("battleUI", &BattleUIManager::battleUI)
        .Property("cutin", &BattleUIManager::cutin)
        .Property("result", &BattleUIManager::result)
        .Property("panelName", &BattleUIManager::panelName)
        .Method("InstantiateNewUI", &BattleUIManager::InstantiateNewUI);
    classes.Add<MouseManager, ManagerBase>("MouseManager")
        .Method("GetMouseWorldPositionGround", &MouseManager::GetMouseWorldPositionGround)
        .Method("GetMouseWorldPositionCardEffect", &MouseManager::GetMouseWorldPositionCardEffect)
        .Method("GetMousePosition", &MouseManager::GetMousePosition);
}

}  // namespace rail::battle
