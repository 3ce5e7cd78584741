/*
 * Builds the battle screen from a template's nodes and drives its parts from one update link. Each
 * step first settles the card choice panel and the fight's start and end flags, then handles
 * touch, and only then refreshes counters, piles, cards, costs and sounds, so the display reflects
 * what the touch did. Scripts enter through the same object, and their calls are mostly passed to
 * the part that owns the job. Cards are matched to widgets by unique id, and widgets work on
 * copies of the cards. Without a player's team the step does nothing.
 */
#include "battle/view/screen/battle_ui.h"

#include <utility>

#include "battle/buffs/buff_base.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level_kinds.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/view/info/player_buff.h"
#include "battle/view/observers.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/input/input.h"
#include "engine/ui/rect_transform.h"
#include "records/enum_common.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

using engine::GameObject;
using engine::Transform;

namespace {

// The node is looked up below the screen before it changes parent. Its local placement is kept, so
// its offset now counts from the new parent.
GameObject& MoveBanner(Transform& screen, std::string_view name, Transform& parent) {
    Transform& node = RequireNode(screen, name);
    node.SetParent(&parent, engine::Placement::KeepLocal);
    return node.Owner();
}

// The check comes before the copy, so a caller gets an exception instead of a widget showing a
// recycled card.
ShownCard CopyForWidget(CardProperty& card) {
    if (card.isRecycled || card.card() == nullptr) throw ArgumentException("BattleUI: the card has been recycled");
    return ShownCard(card);
}

}  // namespace

// Members are built in the order of their declaration, whatever the order here. `cardUse` and
// `queue` receive references to parts that must already exist, so moving a declaration in the
// header can break them. The hand's callback reaches `cardUse`, which is built later, so it may
// run only after construction.
BattleUI::BattleUI(GameObject& main, const GameObject& cardPrefab, Transform& bannerParent)
    : _main(main.GetTransform()),
      _cardArea(RequireNode(*_main, "CardArea")),
      cost(*_cardArea),
      piles(RequireNode(*_cardArea, "Deck"), RequireNode(*_cardArea, "Hand")),
      hand(RequireNode(*_cardArea, "Hand"), cardPrefab, [this](CardWidget& card) { HandCardMouseDownCallBack(card); }),
      choice(RequireNode(*_main, "TeamCards"), cardPrefab),
      cardUse({hand, cost, description, sounds}, RequirePart<engine::RectTransform>(*_cardArea, "CancelArea")),
      queue({hand, piles, cardUse, choice, sounds, trailCreator}),
      buttons(*_main, sounds),
      overlays({hand, cardUse, description}, RequireNode(*_main, "Guildance")),
      buffCounts(MoveBanner(*_main, "BuffCount", bannerParent)),
      damageCount(MoveBanner(*_main, "ImmediateDamage", bannerParent)),
      cutInController(MoveBanner(*_main, "CutIn", bannerParent)),
      _skillVideo(RequirePart<ui::UIVideo>(*_main, "Video_Skill")),
      _shakes(CBus::Instance().Find<IScreenShakes>()),
      _battleUIPosition(_main->LocalPosition()) {
    environment.Init(RequireNode(*_main, "WeatherEnv/Environment"));
    coreBuff.Init(RequireNode(*_main, "CoreBuff"));
    timerAndWave.Init(RequireNode(*_main, "Group_Count"));
    // Older templates have these two, which Lua panels have replaced.
    for (const char* unused : {"CardDes", "PlayerBuff"}) {
        // `Find` with a null test lets templates without these nodes load, whereas `RequireNode`
        // is used for nodes that the screen depends on.
        if (const Transform* node = _cardArea->Find(unused)) node->Owner().SetActive(false);
    }
    // The callback captures `this`, so the link has to be removed in `Destroy` before the object
    // goes away.
    OEF::Instance().AddCantPauseLink(*this, {.name = "BattleUI.Update", .run = [this] { Update(); }});
}

// Unlinking comes first so that no further step runs on parts being taken down. The three banners
// are destroyed one by one because they were moved out from under `_main`. `EndLife` comes last;
// `Update` tests for the end of life after handling touch.
void BattleUI::Destroy() {
    OEF::Instance().Remove(*this);
    buffCounts.Destroy();
    damageCount.Destroy();
    cutInController.Destroy();
    environment.Destroy();
    if (_main) DestroyWidget(&_main->Owner());
    EndLife();
}

// Returns early in two stages: without a team nothing is set up, and without a level the cards are
// ready but the timer, wave limit and cube button keep their earlier state.
void BattleUI::InitCardView() {
    HOT_PATCH(BattleUI, InitCardView);
    TeamData* team = Peers().control->currentPlayerTeamData;
    if (team == nullptr) return;
    cardUse.InitCardView();
    hand.InitCardView(*team);

    const Level* level = Peers().levels->currentLevel;
    if (level == nullptr) return;
    if (level->HasTimeLimit()) timerAndWave.SetTimeMax(level->ca().timeLimit);
    // Levels of these two kinds get no wave maximum; the current wave is still passed on in each
    // step.
    const bool isEndless =
        dynamic_cast<const LevelDefence*>(level) != nullptr || dynamic_cast<const LevelTimeLimit*>(level) != nullptr;
    if (!isEndless) timerAndWave.SetWaveMax(level->GetLevelWaveNum());
    buttons.ShowCubeBtn(level->ca().saleLevelType == "CubeRogue");
}

void BattleUI::Update() {
    HOT_PATCH(BattleUI, Update);
    BattleControlManager& control = *Peers().control;
    TeamData* team = control.currentPlayerTeamData;
    // This return comes before the flags are read, so a start or end of the fight stays pending
    // until there is a team.
    if (team == nullptr) return;
    UpdateChoice(*team);
    // Reading a flag also clears it, so each signal is handled once. If both are set in the same
    // step, the start runs first and the end second, which leaves the hand locked.
    if (std::exchange(control.isFightJustStart, false)) FightStart();
    if (std::exchange(control.isFightJustEnd, false)) FightEnd();
    HandleTouch();
    // The rest of the step would use nodes that `Destroy` has already released.
    if (HasEnded()) return;  // a script that the touch reached has left the scene

    UpdateStatus();
    buffCounts.Update();
    damageCount.Update();
    cutInController.Update();
    UpdateCardViewOperation();
    piles.Update(*team);
    buttons.Update(*team);
    RefreshCardView();
    HandCardPositionHandler();
    HandleCardCooldown();
    RefreshMaxCost();
    RefreshCostView();
    timerAndWave.SetTime(control.GetBattleFrame());
    timerAndWave.SetWave(Peers().levels->currentEnemyWave());
    ExcuteSound();
    Shake();
}

// A playback has the picks in its log.
void BattleUI::UpdateChoice(TeamData& team) {
    // A picked card that can't be dealt has no flight that would close the panel.
    if (choice.IsActive() && team.QueuedOperationCount() == 0 && queue.IsEmpty()) choice.CloseAfterPick();
    BattleControlManager& control = *Peers().control;
    const auto offer = [&](bool& isRequested, const CardPile& cards, std::int32_t cardNum, bool isFoundCard) {
        // The order of the tests matters. While a pick is awaited the flag isn't touched, so the
        // request waits for a later step. In a playback the flag is cleared and the request
        // dropped.
        if (choice.AwaitsPick() || !std::exchange(isRequested, false) || Peers().replays->isReplay) return;
        // The flag is already cleared here, so a panel that declines to show its cards isn't tried
        // again until a new request.
        if (!choice.ShowCards(cards, cardNum, isFoundCard)) return;
        cardUse.RestoreChosenCard();
        // With the card AI on, the first card is picked at once.
        if (control.isUseCardAI()) choice.ChooseCardByIndex(0);
    };
    // The deck goes first. If its panel then awaits a pick, a found-card request made in the same
    // step keeps its flag and is offered later.
    offer(control.isOpenCardChoosePanel, team.cardSystem().deck, control.chooseCardPanelCardNum, false);
    offer(control.isOpenCardFoundPanel, team.cardSystem().cardFoundList, control.foundCardPanelCardNum, true);
}

void BattleUI::UpdateStatus() {
    if (_status == Status::Invisible) return ChangeStatus(Status::StartTween);
    // The count drops only during `StartTween`. From 60 it reaches 0 on the 60th such step and -1
    // on the 61st, which is when the status becomes `Ready`. It isn't refilled, so setting
    // `StartTween` again later lasts a single step.
    if (_status == Status::StartTween && --_uiStartInIndex < 0) ChangeStatus(Status::Ready);
}

void BattleUI::FightStart() {
    HOT_PATCH(BattleUI, FightStart);
    hand.isCardLocked = false;
    // A card may already be held when the fight begins, so bullet time is switched on here for it.
    if (cardUse.IsHeldByPlayer()) Peers().control->SetBulletTimeActive(true);
}

void BattleUI::FightEnd() {
    HOT_PATCH(BattleUI, FightEnd);
    hand.isCardLocked = true;
    cardUse.HideAim();
}

void BattleUI::HandleTouch() {
    // A card can become banned while it is pressed. It is put back before `UpdateUseCard` could go
    // on with it.
    if (const CardWidget* pressed = cardUse.PressedCard(); pressed != nullptr && hand.IsBanCardView(*pressed))
        cardUse.RestoreChosenCard();
    if (cardUse.IsHeldByPlayer() && OEF::Instance().IsSysPause()) overlays.ShowGroundArea(true);
    // Playbacks skip card input, but the button press below is still broadcast.
    if (!Peers().replays->isReplay) UpdateUseCard();
    if (engine::Input::Get().WasButtonPressed()) Peers().events->Broadcast(Events::GuildanceCondition_MouseDown);
}

void BattleUI::Shake() {
    constexpr float unitsPerShake = 50;
    // The null test comes first and also guards the lambda, which uses `_shakes` only when
    // `mayShake` is true.
    const bool mayShake = _shakes != nullptr && Peers().control->currentState == BattleControlManager::State::Fight;
    const auto offsetOn = [&](Enum_Common::Axis axis) {
        return mayShake && _shakes->IsUIShake(axis) ? static_cast<float>(_shakes->GetShake(axis, true)) * unitsPerShake
                                                    : 0;
    };
    // The offset is added to the resting position, not the current one, so shakes don't accumulate
    // and the screen returns once they stop. A shake of 0.2 on x moves it 0.2 * 50 = 10 units.
    const Vector3 position =
        _battleUIPosition + Vector3{offsetOn(Enum_Common::Axis::x), offsetOn(Enum_Common::Axis::y), 0};
    if (position != _main->LocalPosition()) _main->SetLocalPosition(position);
}

void BattleUI::CheckPressedCardDestroy(const CardProperty& card) {
    if (const CardWidget* widget = WidgetOf(card)) cardUse.Forget(*widget);
}

engine::Vector3 BattleUI::GetCardPosition() const {
    const engine::Vector2 pointer = engine::Input::Get().MousePosition();
    const Vector3 node = hand.Node().Position();
    return {pointer.x - node.x, pointer.y - node.y, 0};
}

// z decides only when x is equal: (3, 5) against (3, 2) gives 1, and equal pairs give 0.
std::int32_t BattleUI::SortTargetByXZ(const Unit& a, const Unit& b) const {
    const auto order = std::pair(a.x_SN, a.z_SN) <=> std::pair(b.x_SN, b.z_SN);
    return order > 0 ? 1 : order < 0 ? -1 : 0;
}

void BattleUI::OpenCardDes(CardProperty* card, float offsetX, float offsetY) {
    HOT_PATCH(BattleUI, OpenCardDes, card, offsetX, offsetY);
    // A widget's own copy is preferred, so the description matches what the hand shows, including
    // buffs added to that copy. Null with no card pressed does nothing.
    if (const CardWidget* widget = card == nullptr ? cardUse.PressedCard() : WidgetOf(*card)) {
        description.OpenCardDes(widget->shown, {offsetX, offsetY});
    } else if (card != nullptr) {
        description.OpenCardDes(CopyForWidget(*card), {offsetX, offsetY});
    }
}

// The card is checked and copied before the hand is asked for a widget, so a recycled card throws
// without leaving an unused widget behind.
CardWithCost* BattleUI::CreateHandCard(CardProperty& card, Vector3 position, Vector3 rotation, Vector3 scale,
                                       bool isActive) {
    HOT_PATCH(BattleUI, CreateHandCard, card, position, rotation, scale, isActive);
    CardWithCost& widget = hand.CreateHandCard(CopyForWidget(card));
    widget.SetPose(position, rotation, scale);
    widget.SetActive(isActive);
    return &widget;
}

CardWithCost* BattleUI::CreateTweenCard(CardProperty& card, Vector3 position, Vector3 rotation, Vector3 scale,
                                        bool isActive) {
    HOT_PATCH(BattleUI, CreateTweenCard, card, position, rotation, scale, isActive);
    CardWithCost& widget = hand.CreateTweenCard(CopyForWidget(card));
    widget.SetPose(position, rotation, scale);
    widget.SetActive(isActive);
    return &widget;
}

// `cardUse` must let go of the widget before the hand recycles it, or it could keep pointing at a
// card no longer in play.
void BattleUI::RemoveCardFromHand(CardWithCost& card) {
    cardUse.Forget(card);
    hand.Recycle(card);
}

CardWidget* BattleUI::WidgetOf(const CardProperty& card) const {
    return hand.FindWidget(card.cardUniqueId, card.isLeaderCard);
}

void BattleUI::SetCardViewEffect(std::int32_t handCardUniqueId, std::int32_t effectId, bool isActive,
                                 bool isLeaderCard) {
    CardWidget* widget = hand.FindWidget(handCardUniqueId, isLeaderCard);
    // An effect id of zero or less is ignored, both for showing and for hiding.
    if (widget != nullptr && effectId > 0) widget->SetCardEffect(effectId, isActive);
}

void BattleUI::SyncCardViewTag(std::int32_t handCardUniqueId, const Card& from) {
    if (const CardWithCost* widget = hand.FindByUniqueId(handCardUniqueId)) widget->SyncCardTag(from);
}

void BattleUI::SyncCardViewBuff(std::int32_t handCardUniqueId, BuffBase& buff, bool isAddBuff) {
    HOT_PATCH(BattleUI, SyncCardViewBuff, handCardUniqueId, buff, isAddBuff);
    CardWithCost* widget = hand.FindByUniqueId(handCardUniqueId);
    if (widget == nullptr) return;
    if (isAddBuff) {
        widget->cardProperty()->AddBuff(&buff);
        return;
    }
    const std::int32_t levels = widget->shown.ApplyDispel(buff);
    // The number of levels dispelled is written back into the caller's buff as a snapshot value:
    // two levels removed add a `DispelLevel` of 2. When nothing was dispelled the buff stays
    // unchanged.
    if (levels > 0) buff.AddSnapshotValueSN(SafeMath::IntToSafeNumber(levels), Enum_Buff::DamageSource::DispelLevel);
}

void BattleUI::handCardAddBuff(std::int32_t handCardUniqueId) {
    if (CardWithCost* widget = hand.FindByUniqueId(handCardUniqueId))
        widget->StartMove(CardMoves::HandCardAddBuff, piles.zones(), {});
}

// Six flags of the same type in a row are easy to swap. The pause and sub-UI buttons are set by a
// call at once; the other four values are only stored in their parts.
void BattleUI::SetBtnState(bool isActivePauseBtn, bool isActiveDeckBtn, bool isActiveDiscardBtn,
                           bool isActiveWeatherBtn, bool isActiveEnvironmentBtn, bool isActiveSubUIBtn) {
    HOT_PATCH(BattleUI, SetBtnState, isActivePauseBtn, isActiveDeckBtn, isActiveDiscardBtn, isActiveWeatherBtn,
              isActiveEnvironmentBtn, isActiveSubUIBtn);
    buttons.ShowPauseBtn(isActivePauseBtn);
    buttons.ShowSubUIBtn(isActiveSubUIBtn);
    buttons.isActiveDeckBtn = isActiveDeckBtn;
    buttons.isActiveDiscardBtn = isActiveDiscardBtn;
    environment.isActiveWeatherBtn = isActiveWeatherBtn;
    environment.isActiveEnvBtn = isActiveEnvironmentBtn;
}

void BattleUI::ShowPlayerBuffDes(bool isShown) const {
    if (playerBuffDes) playerBuffDes->SetActive(isShown);
}

void BattleUI::AddEnergyBarEffectTop(EffectBase& effect) const {
    // The parent is set first, because the zero position is meant relative to the new node.
    effect.SetParent(&RequireNode(*_cardArea, "BarEffectNode"));
    effect.SetLocalPosition(0, 0, 0);
}

void BattleUI::PlaySkillVideo(const String& path, ui::VideoOptions options) {
    _skillVideo->SetActive(true);
    _skillVideo->Play(path, std::move(options));
}

void BattleUI::SkillVideoFade(std::int32_t duration, float finalAlpha, float startAlpha, Callback action) {
    _skillVideo->DoFade(duration, finalAlpha, startAlpha, std::move(action));
}

void BattleUI::CloseSkillVideo() { _skillVideo->SetActive(false); }

// An empty panel name searches the screen itself. Otherwise a missing UI manager, canvas or panel
// gives null, not an exception.
Transform* BattleUI::GetNodeByName(std::string_view panelName, std::string_view name) const {
    if (panelName.empty()) return _main->Find(name);
    const auto* panels = CBus::Instance().Find<ui::UIManager>();
    const Transform* panel =
        panels != nullptr && panels->uiCanvas ? panels->uiCanvas->GetTransform().Find(panelName) : nullptr;
    return panel == nullptr ? nullptr : panel->Find(name);
}

// `Update` checks for a team before its own refresh calls get here. A script that calls
// `RefreshCostView` or `SetDrawCardCDPercent` too early gets the exception.
TeamData& BattleUI::Team() {
    TeamData* team = Peers().control->currentPlayerTeamData;
    if (team == nullptr) throw InvalidOperationException("BattleUI: the battle has no player's team yet");
    return *team;
}

}  // namespace rail::battle
