/*
 * Publishes the battle screen to scripts: each class is added to a registry under a fixed name,
 * followed by its properties, fields and methods as a chain. DescribeBattleScreen is the way in;
 * it takes in the battle flow's classes and then runs four private helpers. Where a script's
 * argument list differs from the C++ one, a small adapter stands between, packing loose numbers
 * into vectors, dropping arguments or finding the current screen. The quoted names are what
 * scripts look up, so changing one breaks its callers although everything still compiles.
 */
#include "battle/view/screen/screen_classes.h"

#include <functional>
#include <utility>

#include "base/registry/class_builder.h"
#include "battle/buffs/buff_base.h"
#include "battle/bullets/bullet_base.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/flow_classes.h"
#include "battle/units/unit.h"
#include "battle/view/cards/battle_ui_config.h"
#include "battle/view/info/player_buff.h"
#include "battle/view/info/result_panel.h"
#include "battle/view/screen/battle_ui.h"
#include "battle/view/screen/battle_ui_manager.h"
#include "battle/view/screen/card_description.h"
#include "battle/view/screen/mouse_manager.h"
#include "engine/render/sprite_renderer.h"
#include "records/battle_ui_sound_fvo.h"

namespace rail::battle {

namespace {

// Scripts hand over the area as loose values, and this packs them into one description. The
// registration supplies no trailing values, so all arguments are needed here; a script that just
// switches the area on or off uses the second SetAtkArea entry, which takes the flag alone.
void SetAtkAreaFromScript(BattleUI& screen, bool isActive, Named<Enum_Cards::AttackAreaType> signType,
                          Named<Enum_Cards::Color> areaColorType, float x, float y, float z, float scaleX, float scaleY,
                          float scaleZ, Direction direction, const std::vector<Unit*>& targetList) {
    // The braces fill the description by position. Both triples are floats, so swapping them would
    // compile and use the scale as the place.
    screen.SetAtkArea(isActive, {signType, areaColorType, {x, y, z}, {scaleX, scaleY, scaleZ}, direction}, targetList);
}

// Gathers the options of a video into one value. The registration supplies all six arguments after
// the path, so a script may give only the path and get false for each flag and no callbacks. The
// neighbouring flags share a type, so their order has to be kept by hand.
void PlaySkillVideoFromScript(BattleUI& screen, const String& path, bool isLoop, bool isPause, bool isStopBGM,
                              std::function<void()> completeCallBack, bool isActiveAfterPrepared,
                              std::function<void()> prepareCallBack) {
    screen.PlaySkillVideo(path, {isLoop, isPause, isStopBGM, std::move(completeCallBack), isActiveAfterPrepared,
                                 std::move(prepareCallBack)});
}

// One adapter for the three card setters, chosen by the member pointer it is instantiated with. It
// merges the flag with the duration: (1, 2, 3, true, 0.5) passes 0.5, while the same call with
// false passes 0 whatever duration came along. The callback is handed on in both cases. As the
// registration supplies false, 0 and null, three numbers are enough for a call.
template <auto setter>
void TweenCardFromScript(CardWithCost& card, float x, float y, float z, bool isNeedTween, float tweenTime,
                         std::function<void()> callBack) {
    (card.*setter)({x, y, z}, isNeedTween ? tweenTime : 0, std::move(callBack));
}

// Makes one script function per kind of move. The move is a template argument by reference, so it
// must be an object with static storage. A script therefore gives just the card and an optional
// callback; the piles come from the screen that is current when the call is made.
template <const CardMove& move>
void MoveCardFromScript(CardWithCost& card, std::function<void()> callback) {
    // The cast gives null for no screen and for another kind of screen alike, and the check on
    // battleUI covers a manager without one. Either way there are no piles to move between, so the
    // call throws before the card is touched.
    const auto* screen = dynamic_cast<const BattleUIManager*>(Peers().screen);
    if (screen == nullptr || screen->battleUI() == nullptr)
        throw InvalidOperationException("CardWithCost: a card can only move on the battle screen");
    card.StartMove(move, screen->battleUI()->piles.zones(), std::move(callback));
}

// Where the piles are, from the hand's node.
template <auto point>
engine::Vector3 ZonePoint(const BattleUI& screen) {
    // std::invoke accepts a pointer to a data member as well as to a method, so one template
    // serves however CardZones keeps a point. The result is returned by value: a script that
    // changes it doesn't move the pile.
    return std::invoke(point, screen.piles.zones());
}

// Some methods take trailing arguments that scripts pass and the screen doesn't need.
void DescribeScreenFront(ClassRegistry& classes) {
    using C = BattleUI;
    // The unary plus turns a lambda without captures into a plain function pointer. A braced list
    // at the end of an entry supplies its trailing arguments; member pointers carry no default
    // arguments, so these have to be stated here. GetNodeByName and SetAtkArea are each added
    // twice with different argument counts, and the short GetNodeByName passes an empty first
    // argument. The environment and the trail creator are read from a const screen and need a
    // const_cast to be handed out as mutable. hpBarArea and its neighbours come from the peers'
    // screen, not from the BattleUI passed in.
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
        .Property(
            "hpBarArea", +[](const C&) { return &Peers().screen->hpBarArea(); })
        .Property(
            "battleInfoAreaNA", +[](const C&) { return &Peers().screen->battleInfoAreaNA(); })
        .Property(
            "battleInfoAreaComboNumber", +[](const C&) { return &Peers().screen->battleInfoAreaComboNumber(); })
        .Property(
            "BattleTagArea", +[](const C&) { return &Peers().screen->BattleTagArea(); })
        .Property("deckPosition", ZonePoint<&CardZones::deckPosition>)
        .Property("gravePosition", ZonePoint<&CardZones::gravePosition>)
        .Property("deckShowPosition", ZonePoint<&CardZones::deckShowPosition>)
        .Property("deckDrawShowPosition", ZonePoint<&CardZones::deckDrawShowPosition>)
        .Property("graveShowPosition", ZonePoint<&CardZones::graveShowPosition>)
        .Property("createToDeckPosition", ZonePoint<&CardZones::createToDeckPosition>)
        .Property("createToGravePosition", ZonePoint<&CardZones::createToGravePosition>)
        .Property(
            "trailCreator", +[](const C& screen) { return const_cast<BattleUITrailCreator*>(&screen.trailCreator); })
        .Field("playerBuffDes", &C::playerBuffDes)
        .Method("ChangeStatus", &C::ChangeStatus)
        .Method("FightStart", &C::FightStart)
        .Method("FightEnd", &C::FightEnd)
        .Method("SetActive", &C::SetActive)
        .Method("PlayAnimation", &C::PlayAnimation)
        .Method("HandCardMouseDownCallBack", &C::HandCardMouseDownCallBack)
        .Method("SetCardPress", &C::SetCardPress)
        .Method("SetCardChosen", +[](C& screen, CardWidget* card, bool) { screen.SetCardChosen(card); }, {false})
        .Method("UpdateUseCard", &C::UpdateUseCard)
        .Method("RestoreChosenCard", &C::RestoreChosenCard)
        .Method("CheckPressedCardDestroy", &C::CheckPressedCardDestroy)
        .Method("CardAISetCardPress", &C::CardAISetCardPress)
        .Method("CardAppear", &C::CardAppear)
        .Method("CardDisappear", &C::CardDisappear)
        .Method("SetLeaderCardPosition", &C::SetLeaderCardPosition)
        .Method("IsInCancelArea", &C::IsInCancelArea)
        .Method("GetCardPosition", &C::GetCardPosition)
        .Method("SortTargetByXZ", &C::SortTargetByXZ)
        .Method("GetCardSystemData", &C::GetCardSystemData)
        .Method("CardAIShowCardDes", &C::CardAIShowCardDes)
        .Method("CloseCardDes", &C::CloseCardDes)
        .Method("RefreshCardView", &C::RefreshCardView)
        .Method("HandCardPositionHandler", &C::HandCardPositionHandler)
        .Method("HandleCardCooldown", +[](C& screen, std::int64_t) { screen.HandleCardCooldown(); }, {0})
        .Method("CreateHandCard", &C::CreateHandCard)
        .Method("CreateTweenCard", &C::CreateTweenCard)
        .Method("RemoveCardFromHand", &C::RemoveCardFromHand)
        .Method("ReleaseAllCards", &C::ReleaseAllCards)
        .Method("SetLeaderCardEnable", &C::SetLeaderCardEnable)
        .Method("GetCard", &C::GetCard)
        .Method("GetHandCardNodeByHandUniqueIndex", &C::GetHandCardNodeByHandUniqueIndex)
        .Method("IsBanCardView", &C::IsBanCardView)
        .Method("AddCardEffect", &C::AddCardEffect)
        .Method("ClearCardTween", &C::ClearCardTween)
        .Method("SetCardViewEffect", &C::SetCardViewEffect)
        .Method("SyncCardViewTag", &C::SyncCardViewTag)
        .Method("SyncCardViewBuff", &C::SyncCardViewBuff)
        .Method("handCardAddBuff", &C::handCardAddBuff)
        .Method("UpdateCardViewOperation", &C::UpdateCardViewOperation)
        .Method("CardTweeningFinish", &C::CardTweeningFinish)
        .Method("CardTweeningFinishToDeck", &C::CardTweeningFinishToDeck)
        .Method("CardTweeningFinishToGrave", &C::CardTweeningFinishToGrave)
        .Method("CardTweeningFinishDestroy", &C::CardTweeningFinishDestroy)
        .Method("SetDrawCardCDPercent",
                +[](C& screen, float percent, std::int32_t) { screen.SetDrawCardCDPercent(percent); }, {0})
        .Method("ShowGraveEffect", &C::ShowGraveEffect)
        .Method("RefreshMaxCost", &C::RefreshMaxCost)
        .Method("RefreshCostView", &C::RefreshCostView)
        .Method("SetCostUseSign", &C::SetCostUseSign)
        .Method("AddEnergyBarEffect", &C::AddEnergyBarEffect)
        .Method("AddEnergyBarEffectTop", &C::AddEnergyBarEffectTop)
        .Method("GetEnergyBarPercent", &C::GetEnergyBarPercent)
        .Method("GetBarWidth", &C::GetBarWidth)
        .Method("SetBtnState", &C::SetBtnState)
        .Method("SetBtnRefreshCD", &C::SetBtnRefreshCD)
        .Method("BtnDiscardClick", &C::BtnDiscardClick)
        .Method("CardAIBtnDiscard", &C::CardAIBtnDiscard)
        .Method("BtnConfigClick", &C::BtnConfigClick)
        .Method("QuitConfirm", &C::QuitConfirm)
        .Method("QuitCancel", &C::QuitCancel)
        .Method("BtnAutoBattleClick", &C::BtnAutoBattleClick)
        .Method("RefreshAutoBattleBtn", &C::RefreshAutoBattleBtn)
        .Method("DeckBtnOnClick", &C::DeckBtnOnClick)
        .Method("SubUIBtnOnClick", &C::SubUIBtnOnClick)
        .Method("PlayerBuffShowDesOn", &C::PlayerBuffShowDesOn)
        .Method("PlayerBuffShowDesOff", &C::PlayerBuffShowDesOff)
        .Method("AddBattleUISound", &C::AddBattleUISound)
        .Method("ExcuteSound", &C::ExcuteSound)
        .Method("PlaySoundCardLeaveDeck", &C::PlaySoundCardLeaveDeck)
        .Method("PlaySoundCardToHand", &C::PlaySoundCardToHand)
        .Method("PlaySoundCardToGrave", &C::PlaySoundCardToGrave)
        .Method("PlaySoundCardRefresh", &C::PlaySoundCardRefresh)
        .Method("PlaySoundCardDropButton", &C::PlaySoundCardDropButton)
        .Method("SetScreenDark", &C::SetScreenDark)
        .Method("SetScreenDarkWithCard", &C::SetScreenDarkWithCard)
        .Method("SetScreenNormal", &C::SetScreenNormal)
        .Method("HideTips", &C::HideTips)
        .Method("SetFingerShow", &C::SetFingerShow)
        .Method("SetFingerHide", &C::SetFingerHide)
        .Method("DragFinger", &C::DragFinger)
        .Method("ClickTip", &C::ClickTip)
        .Method("CreateGroundArea", &C::CreateGroundArea)
        .Method("ShowGroundArea", &C::ShowGroundArea)
        .Method("DestroyGuildanceArea", &C::DestroyGuildanceArea)
        .Method("SetCardDisable", &C::SetCardDisable)
        .Method("SetCardEnable", &C::SetCardEnable)
        .Method("ShowHandCard", &C::ShowHandCard)
        .Method("SetGiudeChooseCardId", &C::SetGiudeChooseCardId)
        .Method("ChooseCardByIndex", &C::ChooseCardByIndex)
        .Method("CloseSkillVideo", &C::CloseSkillVideo)
        .Method("GetNodeByName", &C::GetNodeByName)
        .Method(
            "GetNodeByName", +[](C& screen, std::string_view name) { return screen.GetNodeByName({}, name); })
        .Method("SetAtkArea", SetAtkAreaFromScript)
        .Method(
            "SetAtkArea", +[](C& screen, bool isActive) { screen.SetAtkArea(isActive); })
        .Method("SetAllySelectEffect", &C::SetAllySelectEffect)
        .Method("OpenCardDes", &C::OpenCardDes, {0, 0})
        .Method("SetTipsShow", &C::SetTipsShow, {nullptr, 0})
        .Method("ShowHandCardOver", &C::ShowHandCardOver, {nullptr})
        .Method("PlaySkillVideo", PlaySkillVideoFromScript, {false, false, false, nullptr, false, nullptr})
        .Method("SkillVideoFade", &C::SkillVideoFade, {nullptr});
}

// The second type given to Add is the base class, and a derived class lists just what it adds:
// RefreshView stands under CardWidget alone, while SetEnable appears under both CardWithCost and
// LeaderCard because the base doesn't list it.
void DescribeCardWidgets(ClassRegistry& classes) {
    classes.Add<CardDes, engine::Behaviour>("CardDes")
        .Method("SetActive", &CardDes::SetActive)
        .Method("SetLocalPosition", &CardDes::SetLocalPosition);
    classes.Add<CardWidget, engine::Behaviour>("CardWidget")
        .Property("cardProperty", &CardWidget::cardProperty)
        .Field("mouseClickCallBack", &CardWidget::mouseClickCallBack)
        .Method("RefreshView", &CardWidget::RefreshView)
        .Method("SetActive", &CardWidget::SetActive)
        .Method("SetCardEffect", &CardWidget::SetCardEffect)
        .Method("AddEffect", &CardWidget::AddEffect)
        .Method("SyncCardTag", &CardWidget::SyncCardTag)
        .Method("SetSkillEnable", &CardWidget::SetSkillEnable)
        .Method("MouseDown", &CardWidget::MouseDown)
        .Method("MouseClick", &CardWidget::MouseClick);
    using W = CardWithCost;
    // SetPosition, SetRotation and SetScale go through the tween adapter; the entries from
    // DeckDraw on go through the move adapter, each with the constant of the same name. Nothing
    // checks that the quoted name and the constant agree, so a mismatched pair would compile and
    // send the card the wrong way. The moves throw without a battle screen, while the tween
    // adapter asks for nothing but the card.
    classes.Add<W, CardWidget>("CardWithCost")
        .Property("isTweening", &W::isTweening)
        .Method("Release", &W::Release)
        .Method("SetCooldown", &W::SetCooldown)
        .Method("SetNotEnoughCostVisible", &W::SetNotEnoughCostVisible)
        .Method("SetOwnerDeadVisible", &W::SetOwnerDeadVisible)
        .Method("SetIsLeaderCard", &W::SetIsLeaderCard)
        .Method("SetEnable", &W::SetEnable)
        .Method("SetColor", &W::SetColor)
        .Method("ShowHandCard", &W::ShowHandCard, {nullptr})
        .Method("ShowHandCardOver", &W::ShowHandCardOver, {nullptr})
        .Method("SetFaceUp", &W::SetFaceUp)
        .Method("SetFaceDown", &W::SetFaceDown)
        .Method("TurnDownToUp", &W::TurnDownToUp)
        .Method("TurnUpToDown", &W::TurnUpToDown)
        .Method("TurnAround", &W::TurnAround)
        .Method("ClearTween", &W::ClearTween)
        .Method("DelayActive", &W::DelayActive)
        .Method("SetPosition", TweenCardFromScript<&W::SetPosition>, {false, 0, nullptr})
        .Method("SetRotation", TweenCardFromScript<&W::SetRotation>, {false, 0, nullptr})
        .Method("SetScale", TweenCardFromScript<&W::SetScale>, {false, 0, nullptr})
        .Method("DeckDraw", MoveCardFromScript<CardMoves::DeckDraw>, {nullptr})
        .Method("DeckDrawToGrave", MoveCardFromScript<CardMoves::DeckDrawToGrave>, {nullptr})
        .Method("DeckSearch", MoveCardFromScript<CardMoves::DeckSearch>, {nullptr})
        .Method("DeckSearchToGrave", MoveCardFromScript<CardMoves::DeckSearchToGrave>, {nullptr})
        .Method("DeckDestroy", MoveCardFromScript<CardMoves::DeckDestroy>, {nullptr})
        .Method("GraveSearchToHand", MoveCardFromScript<CardMoves::GraveSearchToHand>, {nullptr})
        .Method("GraveSearchToDeck", MoveCardFromScript<CardMoves::GraveSearchToDeck>, {nullptr})
        .Method("GraveDestroy", MoveCardFromScript<CardMoves::GraveDestroy>, {nullptr})
        .Method("Shuffle", MoveCardFromScript<CardMoves::Shuffle>, {nullptr})
        .Method("CreateCardToDeck", MoveCardFromScript<CardMoves::CreateCardToDeck>, {nullptr})
        .Method("CreateCardToGrave", MoveCardFromScript<CardMoves::CreateCardToGrave>, {nullptr})
        .Method("CreateCardToHand", MoveCardFromScript<CardMoves::CreateCardToHand>, {nullptr})
        .Method("CreateCardToDestroy", MoveCardFromScript<CardMoves::CreateCardToDestroy>, {nullptr})
        .Method("HandToDeck", MoveCardFromScript<CardMoves::HandToDeck>, {nullptr})
        .Method("HandToGrave", MoveCardFromScript<CardMoves::HandToGrave>, {nullptr})
        .Method("HandToDestroy", MoveCardFromScript<CardMoves::HandToDestroy>, {nullptr})
        .Method("HandCardAddBuff", MoveCardFromScript<CardMoves::HandCardAddBuff>, {nullptr});
    // The leader card derives from CardWidget and not from CardWithCost, so the pile moves and
    // tween setters above aren't offered for it. It brings its own SetEnable and
    // SetMoveAreaPosition.
    classes.Add<LeaderCard, CardWidget>("LeaderCard")
        .Method("InitLeaderCard", &LeaderCard::InitLeaderCard)
        .Method("SetEnable", &LeaderCard::SetEnable)
        .Method("SetProgress", &LeaderCard::SetProgress)
        .Method("SetMoveAreaPosition", &LeaderCard::SetMoveAreaPosition);
    using T = TeamCardChooseUnit;
    classes.Add<T, engine::Behaviour>("TeamCardChooseUnit")
        .ReadOnlyField("card", &T::card)
        .Field("mouseClickCallBack", &T::mouseClickCallBack)
        .Method("SetCard", &T::SetCard)
        .Method("SetRemain", &T::SetRemain)
        .Method("SetChosen", &T::SetChosen)
        .Method("MouseClick", &T::MouseClick);
}

// These names carry a Battle prefix and, for the nested types, the enclosing class, unlike the
// bare class names of the screen. Scripts have to use the full path, such as
// Battle.BattleUIConfig.CardPosition. The nested types have fields per object, whereas the
// enclosing class registers static members only.
void DescribeTuning(ClassRegistry& classes) {
    using C = BattleUIConfig;
    classes.Add<C::CardPosition>("Battle.BattleUIConfig.CardPosition")
        .Field("position", &C::CardPosition::position)
        .Field("rotation", &C::CardPosition::rotation);
    using D = C::CardViewOperationDelay;
    classes.Add<D>("Battle.BattleUIConfig.CardViewOperationDelay")
        .Field("deckDelay", &D::deckDelay)
        .Field("handDelay", &D::handDelay)
        .Field("graveDelay", &D::graveDelay)
        .Field("createDelay", &D::createDelay);
    // The values are static, so there is one set for the whole program, and a script that writes
    // one changes it for all later readers. The instance property returns the class from its
    // registry slot, not an object, so instance.showTime and the class's own showTime are the same
    // value.
    classes.Add<C>("Battle.BattleUIConfig")
        .StaticProperty(
            "instance", +[] { return &ClassIn(slotOf<C>); })
        .StaticField("dealCardTime", &C::dealCardTime)
        .StaticField("enableScale", &C::enableScale)
        .StaticField("cardEnableScaleTime", &C::cardEnableScaleTime)
        .StaticField("pressScale", &C::pressScale)
        .StaticField("pressScaleTime", &C::pressScaleTime)
        .StaticField("unpressOffsetX", &C::unpressOffsetX)
        .StaticField("unpressOffsetRZ", &C::unpressOffsetRZ)
        .StaticField("turn90Time", &C::turn90Time)
        .StaticField("showTime", &C::showTime)
        .StaticField("shuffleTime", &C::shuffleTime)
        .StaticField("addBuffScaleTime", &C::addBuffScaleTime)
        .StaticField("createCardTime", &C::createCardTime)
        .StaticField("cardDestroyDelayFrame", &C::cardDestroyDelayFrame)
        .StaticField("deckRotation", &C::deckRotation)
        .StaticField("deckScale", &C::deckScale)
        .StaticField("graveRotation", &C::graveRotation)
        .StaticField("graveScale", &C::graveScale)
        .StaticField("addBuffScale", &C::addBuffScale)
        .StaticField("teamCardInterval", &C::teamCardInterval)
        .StaticField("cardViewOperationIntervalFrameDic", &C::cardViewOperationIntervalFrameDic)
        .Static("SetCardViewOperationInterval", C::SetCardViewOperationInterval)
        .Static("GetCardPositionByCardIndex", C::GetCardPositionByCardIndex);
}

void DescribeScreenWidgets(ClassRegistry& classes) {
    using engine::Behaviour;
    // A number set from a script lasts until the next refresh: the widget compares with what it
    // shows now, so if a script puts 5 while the team has 7, RefreshCostView writes 7 again.
    classes.Add<EnergyBarSub, Behaviour>("EnergyBarSub").Method("SetEnergy", &EnergyBarSub::SetEnergy);
    // Init isn't offered, as CostView runs it when it is built. A new highlight speed counts from
    // the next frame, but the masks change size only when SetEnergyMax lays the units out again.
    // Calling SetCost from a script also changes what the bar remembers: after SetCost(0), a
    // refresh with a cost of 4 plays the effects of units 0 to 3 once more.
    classes.Add<EnergyBar, Behaviour>("EnergyBar")
        .Field("_highLightSpeed", &EnergyBar::_highLightSpeed)
        .Field("_unitEffectMaskWidthOffset", &EnergyBar::_unitEffectMaskWidthOffset)
        .Field("_unitEffectMaskHeight", &EnergyBar::_unitEffectMaskHeight)
        .Property("barWidth", &EnergyBar::barWidth)
        .Property("costWidth", &EnergyBar::costWidth)
        .Method("SetEnergyMax", &EnergyBar::SetEnergyMax)
        .Method("SetCost", &EnergyBar::SetCost)
        .Method("ShowEnergyUnitEffect", &EnergyBar::ShowEnergyUnitEffect)
        .Method("SetEnergyTweenPercent", &EnergyBar::SetEnergyTweenPercent)
        .Method("SetEnergyBarPercent", &EnergyBar::SetEnergyBarPercent)
        .Method("SetHighLightActive", &EnergyBar::SetHighLightActive)
        .Method("OpenPowerEffect", &EnergyBar::OpenPowerEffect)
        .Method("ClosePowerEffect", &EnergyBar::ClosePowerEffect)
        .Method("AddEffect", &EnergyBar::AddEffect)
        .Method("GetEnergyBarPercent", &EnergyBar::GetEnergyBarPercent);
    using F = TargetFrameUnit;
    // ShowIcon accepts a card because scripts pass one, but ignores it and shows the icon at index
    // 0; ShowIconByIndex is the way to the others.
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
    // It is added without a base class, and a script gets it from the trailCreator property of
    // BattleUI.
    classes.Add<BattleUITrailCreator>("BattleUITrailCreator").Method("CreateTrail", &BattleUITrailCreator::CreateTrail);
    classes.Add<AlertCircle, Behaviour>("AlertCircle").Field("follow", &AlertCircle::follow);
}

}  // namespace

// The one function here that other units can call. The two managers are added at its end rather
// than in a helper; through BattleUIManager's battleUI property a script reaches the object that
// DescribeScreenFront describes.
void DescribeBattleScreen(ClassRegistry& classes) {
    classes.Include(DescribeBattleFlow);
    // The order doesn't follow the types' use of each other: BattleUI already hands out LeaderCard
    // and BattleUITrailCreator, which are added further down.
    DescribeScreenFront(classes);
    DescribeCardWidgets(classes);
    DescribeTuning(classes);
    DescribeScreenWidgets(classes);
    // battleUI can be null, which is why the card moves check it; a script needs the same check
    // before using the result.
    classes.Add<BattleUIManager, ManagerBase>("BattleUIManager")
        .Property("battleUI", &BattleUIManager::battleUI)
        .Property("cutin", &BattleUIManager::cutin)
        .Property("result", &BattleUIManager::result)
        .Property("panelName", &BattleUIManager::panelName)
        .Method("GameOver", &BattleUIManager::GameOver)
        .Method("InstantiateNewUI", &BattleUIManager::InstantiateNewUI);
    // The first two give points in the world and the third a point on the screen, so they can't be
    // mixed. The first two also store their hit, which is what a later miss returns.
    classes.Add<MouseManager, ManagerBase>("MouseManager")
        .Method("GetMouseWorldPositionGround", &MouseManager::GetMouseWorldPositionGround)
        .Method("GetMouseWorldPositionCardEffect", &MouseManager::GetMouseWorldPositionCardEffect)
        .Method("GetMousePosition", &MouseManager::GetMousePosition);
}

}  // namespace rail::battle
