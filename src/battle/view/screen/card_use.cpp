/*
 * Takes a card from the press in the hand to its play or its return. HandCardMouseDownCallBack
 * marks the card; from then on UpdateUseCard, meant to run once a frame, aims while the button is
 * held and on release plays the card if it may, then calls RestoreChosenCard in either case. The
 * player and the card AI share _pressed, and _isMarkedByAI tells whose mark it is. Play moves no
 * unit itself: it adds an operation to the team. InitCardView has to run before a card is pressed,
 * since it creates the signs and the drag effect.
 */
#include "battle/view/screen/card_use.h"

#include <limits>
#include <utility>

#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/player_input.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_screen.h"
#include "battle/view/cards/hand_view.h"
#include "battle/view/screen/card_description.h"
#include "battle/view/screen/cost_view.h"
#include "battle/view/screen/mouse_manager.h"
#include "battle/view/screen/screen_sounds.h"
#include "battle/view/units/unit_view.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/settings/game_setting.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"
#include "records/battle_config_ca.h"
#include "records/card_ca.h"

namespace rail::battle {

using engine::Vector2;
using engine::Vector3;

namespace {

std::int32_t ShownCostOf(const CardWidget& widget) {
    return SafeMath::SafeNumberToInt(widget.cardProperty()->ShownCostSN());
}

// Colours other than the two attack ones are marked as HealTest, whatever the record says.
ViewStatus SelectionMarkOf(const CardCA& card) {
    const bool isAttack =
        card.targetColor == ViewStatus::AttackTest || card.targetColor == ViewStatus::HealAndAttackTest;
    return isAttack ? static_cast<ViewStatus>(card.targetColor) : ViewStatus::HealTest;
}

// The leader card keeps its size.
void ScaleHandCard(CardWidget* widget, float scale) {
    // The cast gives null for a null widget too, so MarkPressed can pass _pressed untested.
    if (auto* card = dynamic_cast<CardWithCost*>(widget))
        card->SetScale({scale, scale, 1}, BattleUIConfig::pressScaleTime);
}

}  // namespace

CardUse::CardUse(const Parts& parts, engine::RectTransform& cancelArea)
    : _parts(parts),
      _mouseManager(CBus::Instance().Get<MouseManager>()),
      _cancelArea(cancelArea),
      _cardChosenEffect(Peers().config->cardChosenEffectId.id) {
    // Both the setting and the template decide whether there is a target frame, so later code
    // tests _targetFrameUnit before use. It is made without a parent, which is why the destructor
    // destroys it itself.
    if (!Peers().setting->isUseSingleTarget) return;
    engine::GameObject* frame = InstantiateForWidget(*Peers().screen, "UI/Battle/Prefab/TargetFrameUnit", nullptr);
    if (frame == nullptr) return;
    _targetFrameUnit = RequirePart<TargetFrameUnit>(frame->GetTransform());
    frame->SetActive(false);
}

CardUse::~CardUse() {
    if (_targetFrameUnit) engine::GameObject::DestroyImmediate(&_targetFrameUnit->Owner());
}

void CardUse::InitCardView() {
    _signs.Create();
    _cardDragEffect = HeldEffect(Peers().config->cardDragEffectId.id);
    if (EffectBase* sparks = _cardDragEffect.Get()) sparks->PlayParticle();
    _cardDragEffect.SetActive(false);
}

void CardUse::HandCardMouseDownCallBack(CardWidget& card) {
    if (Peers().replays->isReplay || OEF::Instance().isEffectPause || _parts.hand.IsBanCardView(card)) return;
    // While the card AI plays, a press only shows the description, until UpdateUseCard sees the
    // button released. A tutorial that waits for the player gives the press its usual effect back.
    if (Peers().control->isUseCardAI() && !IsAwaitedByTutorial()) return _parts.description.OpenCardDes(card.shown);
    Peers().control->CardMouseDown();
    SetCardPress(&card);
}

// True if a tutorial leaves only some cards free, or has paused the battle: then the card AI plays nothing either.
bool CardUse::IsAwaitedByTutorial() const {
    return _parts.hand.guideLock.isOn || (OEF::Instance().IsSysPause() && !Peers().control->isPaused());
}

void CardUse::SetCardPress(CardWidget* card) {
    if (card == nullptr || card->card() == nullptr) return RestoreChosenCard();
    MarkPressed(card);
    _parts.description.OpenCardDes(card->shown);
    _parts.sounds.PlaySoundCardChosen();
}

// Sets the mark for the player and the AI alike, and null removes it. The aim and the unit marks
// are wiped first, so nothing of the former card's stays on the screen.
void CardUse::MarkPressed(CardWidget* card) {
    HideAim();
    _signs.SetAllySelectEffect(false);
    Peers().units->ClearUnitSelected();
    // _pressed is still the former card here; it has to shrink before the pointer is replaced.
    if (_pressed != card) ScaleHandCard(_pressed.Get(), 1);
    ScaleHandCard(card, BattleUIConfig::pressScale);
    _pressed = card;
    _isMarkedByAI = false;
    SetCardChosen(card);
    _parts.cost.SetCostUseSign(card != nullptr, card == nullptr ? 0 : ShownCostOf(*card));
}

void CardUse::SetCardChosen(CardWidget* card) {
    if (card != nullptr) card->AddEffect(_cardChosenEffect.Get(), Enum_Cards::CardEffect::Chosen);
    _cardChosenEffect.SetActive(card != nullptr);
}

void CardUse::CardAISetCardPress(CardWidget* card) {
    // Null takes back only the AI's own mark, so the AI can't drop a card that the player holds
    // that way. Marking the card that is already pressed changes nothing, and it stays the
    // player's if it was.
    if (_pressed == card || (card == nullptr ? !_isMarkedByAI : card->card() == nullptr)) return;
    MarkPressed(card);
    _isMarkedByAI = card != nullptr;
}

void CardUse::RestoreChosenCard() {
    if (!_pressed) return;
    // Asked before MarkPressed clears _pressed and _isMarkedByAI. The description, the leader
    // card's offset and bullet time are reset only for the player's press, so the end of an AI
    // mark leaves them alone.
    const bool wasHeld = IsHeldByPlayer();
    CardAppear(_pressed.Get());
    MarkPressed(nullptr);
    if (!wasHeld) return;
    _parts.description.CloseCardDes();
    _parts.hand.leaderCard().SetMoveAreaPosition({});
    Peers().control->SetBulletTimeActive(false);
}

void CardUse::Forget(const CardWidget& card) {
    if (_pressed == &card) RestoreChosenCard();
}

void CardUse::HideAim() {
    _arrow.SetActive(false);
    _signs.SetAtkArea(false);
    _cardDragEffect.SetActive(false);
    if (_targetFrameUnit) _targetFrameUnit->Owner().SetActive(false);
}

void CardUse::SetLeaderCardPosition(Vector2 pointer) {
    auto* rect = _pressed && _pressed->IsLeader() ? _pressed->GetComponent<engine::RectTransform>() : nullptr;
    if (rect == nullptr) return;
    const Vector2 local = engine::ScreenToLocal(*rect, pointer, CanvasCamera()).value_or(Vector2());
    _parts.hand.leaderCard().SetMoveAreaPosition(engine::ToVector3(local));
}

void CardUse::CardDisappear(CardWidget* card) {
    if (card == nullptr || card->card() == nullptr || card->IsLeader() || _disappeared == card) return;
    _disappeared = card;
    card->AddCardEffect(card->card()->ca().disappearEffectId.id, Enum_Cards::CardEffect::Disappear);
    card->SetActive(false);
}

// Acts only on the widget that CardDisappear hid, so UpdateUseCard can call it frame after frame
// and the effect plays once.
void CardUse::CardAppear(CardWidget* card) {
    if (card == nullptr || card->card() == nullptr || _disappeared != card) return;
    _disappeared = nullptr;
    card->AddCardEffect(card->card()->ca().appearEffectId.id, Enum_Cards::CardEffect::Appear);
    card->SetActive(true);
}

void CardUse::UpdateUseCard() {
    if (Peers().levels->IsGameOver()) return;
    const engine::Input& input = engine::Input::Get();
    if (Peers().control->isUseCardAI() && !input.IsButtonHeld()) _parts.description.CloseCardDes();
    if (!IsHeldByPlayer() || _pressed->card() == nullptr) return;

    CardWidget& widget = *_pressed;
    const Vector2 pointer = input.MousePosition();
    Hold(widget, pointer);
    const bool isUsable = IsUsable(widget, pointer);
    Target target;
    if (isUsable) {
        target = Aim(widget, pointer);
    } else {
        HideAim();
        CardAppear(&widget);
        _parts.description.OpenCardDes(widget.shown);
    }
    if (input.IsButtonHeld()) return;

    // A tutorial may reject the place, or end the press itself. A card that can't be played reaches no place at all.
    constexpr float nowhere = std::numeric_limits<float>::infinity();
    Peers().events->Broadcast(Events::GuildanceCondition_CardArea, isUsable
                                                                       ? _mouseManager->GetMouseWorldPositionGround()
                                                                       : Vector3{nowhere, nowhere, nowhere});
    // useSuccess is read after the broadcast, which gives listeners the chance to withdraw it.
    if (isUsable && Peers().control->useSuccess) Play(widget, target);
    RestoreChosenCard();
}

void CardUse::Hold(CardWidget& widget, Vector2 pointer) {
    SetLeaderCardPosition(pointer);
    _parts.cost.SetCostUseSign(true, ShownCostOf(widget));
    // Cleared on each frame of the hold, because AimAtGround marks the targets anew; without it
    // units that left the area would stay marked.
    Peers().units->ClearUnitSelected();
    const Card& card = *widget.card();
    if (card.owner != nullptr && card.owner->isAlive && card.owner != widget.cardProperty()->teamData()->sysUnit())
        _signs.SetAllySelectEffect(true, {PlaceOf(*card.owner).x, 0, PlaceOf(*card.owner).z}, card.ca().color);
}

bool CardUse::IsUsable(CardWidget& widget, Vector2 pointer) const {
    // Tested again on each frame, so a held card can become usable as soon as its cost is met, and
    // one dragged back to the cancel area stops being so.
    return Peers().control->currentState == BattleControlManager::State::Fight && !IsInCancelArea(pointer) &&
           widget.cardProperty()->IsPlayable() && widget.shown.IsEnoughCost();
}

bool CardUse::IsInCancelArea(Vector2 position) const {
    return engine::ContainsScreenPoint(*_cancelArea, position, CanvasCamera());
}

const engine::Camera* CardUse::CanvasCamera() const {
    const auto* canvas = _cancelArea->Root().GetComponent<engine::Canvas>();
    return canvas == nullptr ? nullptr : canvas->EventCamera();
}

CardUse::Target CardUse::Aim(CardWidget& widget, Vector2 pointer) {
    if (EffectBase* sparks = _cardDragEffect.Get()) {
        const Vector3 place = _mouseManager->GetMouseWorldPositionCardEffect();
        sparks->SetLocalPosition(place.x, place.y, place.z);
        sparks->SetActive(true);
    }
    _parts.description.CloseCardDes();
    _arrow.Aim(engine::WorldToScreen(widget.GetTransform().Position(), CanvasCamera()), pointer);
    Card& card = *widget.card();
    // Without a living owner there is no area to show; the arrow stays, and on release the card is
    // played with an empty target.
    if (card.owner == nullptr || !card.owner->isAlive) return {};
    return AimAtGround(card, _mouseManager->GetMouseWorldPositionGround());
}

CardUse::Target CardUse::AimAtGround(Card& card, Vector3 ground) {
    using Area = Enum_Cards::AttackAreaType;
    const CardCA& record = card.ca();
    if (!record.atkAreaType.IsMember()) return {};
    const Area area = record.atkAreaType;
    const Unit& owner = *card.owner;
    // Only the side the owner faces matters here, not the pointer: an owner at x = 5 with
    // direction -1 aims at x = 4.
    if (area == Area::Direction) ground = PlaceOf(owner) + Vector3{static_cast<float>(Sign(owner.direction())), 0, 0};
    const Card::TargetPosition aimed = card.GetTargetPositionSN(ground.x, ground.z);
    for (Unit* unit : card.targetList()) Peers().units->SetUnitSelected(*unit, SelectionMarkOf(record));

    Target target{.x_SN = aimed.x_SN, .z_SN = area == Area::AllAlly ? owner.z_SN : aimed.z_SN};
    const bool isOneUnit = area == Area::Self || area == Area::Single;
    // For Self and Single the first target replaces the aimed place, and for Single its id is kept
    // as well. With no target the aimed place stays and no id is given.
    Unit* const unit = isOneUnit && !card.targetList().empty() ? card.targetList().front() : nullptr;
    if (unit != nullptr) target = {unit->x_SN, unit->z_SN, area == Area::Single ? unit->uniqueId() : ""};
    if (area == Area::Single) ShowTargetFrame(card, unit);

    // The sign's width follows the attack area and its second measure is fixed: an area of 6 gives
    // the scale 6, 7, 1, while one unit gets 2, 2, 1.
    const float width = SafeMath::SafeNumberToFloat(static_cast<double>(card.attackArea_SN()));
    _signs.SetAtkArea(true,
                      {.signType = area,
                       .areaColorType = record.color,
                       .position = PointSN{target.x_SN, 0, target.z_SN}.ExchangeToVector3(),
                       .scale = isOneUnit ? Vector3{2, 2, 1} : Vector3{width, 7, 1},
                       .direction = aimed.direction},
                      card.targetList());
    // Only now, since the sign above needs the real x.
    if (card.IsTargetRelative()) target.x_SN = 0;  // the card strikes from wherever its owner is by then
    return target;
}

void CardUse::ShowTargetFrame(const Card& card, Unit* target) const {
    if (!_targetFrameUnit || !card.ca().isUseSingleTarget) return;
    const auto* view = target == nullptr ? nullptr : dynamic_cast<const UnitView*>(target->view.Get());
    // The frame shows a face, so it is hidden without a target or if the target's view is no
    // UnitView with a face.
    const bool hasFace = view != nullptr && view->faceSp;
    _targetFrameUnit->Owner().SetActive(hasFace);
    if (hasFace) _targetFrameUnit->SetRole(target);
}

void CardUse::Play(CardWidget& widget, const Target& target) {
    CardProperty* card = widget.cardProperty();
    if (card == nullptr) return;
    TeamData& team = *card->teamData();
    // The leader card has a fixed index of its own; another card's is looked up by its unique id
    // at this moment, because its place in the hand may have changed since the press.
    const std::int32_t cardIndex = card->isLeaderCard
                                       ? CardSystem::leaderCardLogicalIndex
                                       : team.cardSystem().GetHandCardIndexByHandCardUniqueId(card->cardUniqueId);
    if (cardIndex < 0) return;  // it has left the hand meanwhile
    Peers().events->Broadcast(Events::GuildanceCondition_UseCard, card);
    team.AddOperation(
        {.cardIndex = cardIndex, .xSN = target.x_SN, .zSN = target.z_SN, .targetUniqueId = target.uniqueId});
    PlayEffect(Peers().config->cardActiveEffectId.id, nullptr);
    _parts.sounds.PlaySoundCardUse();
}

}  // namespace rail::battle
