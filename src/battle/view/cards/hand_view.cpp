/*
 * Owns the widgets of the hand and lays them out. A widget is in the pool, in the hand or in
 * flight: `Take` gets it from the pool, the two create methods put it in one of the other lists,
 * and `Recycle` brings it back. `HandCardPositionHandler` is made to be called repeatedly, as it
 * moves the cards to their slots and counts the destroyed ones down by one step per call. Changes
 * to the hand set `_isLayoutDirty`, and the next layout uses and clears it.
 */
#include "battle/view/cards/hand_view.h"

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_system.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "records/card_ca.h"

namespace rail::battle {

using engine::GameObject;
using Enum_Cards::CardViewState;

HandView::HandView(engine::Transform& node, const GameObject& cardPrefab, PressHandler onPress)
    : _node(node), _cardPrefab(cardPrefab), _onPress(std::move(onPress)) {
    // The leader card has a widget of its own that doesn't pass through the pool.
    _leaderCard = RequireNode(node, "LeaderCard").Owner().AddComponent<LeaderCard>();
    _leaderCard->Init();
    _leaderCard->SetActive(true);
    _leaderCard->mouseDownCallBack = _onPress;
}

void HandView::InitCardView(TeamData& team) {
    constexpr std::int32_t mostPrepared = 20;
    // Builds widgets ahead, so that dealing needn't. A limit of 30 cards still prepares 20, and
    // `Take` adds more when the pool runs dry. A repeated call just tops the pool up.
    const std::int32_t handCardMax = team.GetIntValue(Enum_Unit::TeamAttritebuteType::HandCardMax);
    while (std::ssize(_pool) < std::min(handCardMax, mostPrepared)) AddToPool();
    if (CardProperty* leader = team.cardSystem().leaderCard) _leaderCard->shown = ShownCard(*leader);
    _leaderCard->InitLeaderCard();
}

void HandView::AddToPool() {
    GameObject& object = GameObject::Instantiate(*_cardPrefab, &*_node);
    AdoptUIComponents(object);
    auto& widget = object.AddComponent<CardWithCost>();
    widget.Init();
    widget.SetActive(false);
    _pool.emplace_back(widget);
}

CardWithCost& HandView::Take(ShownCard card) {
    if (_pool.empty()) AddToPool();
    CardWithCost& widget = *_pool.back();
    _pool.pop_back();
    widget.shown = std::move(card);
    widget.SetActive(true);
    // This and the next two calls undo what the last card left on the widget, such as the tint or
    // a name shrunk beside a neighbour.
    widget.SetCooldown(0, false);
    widget.SetNotEnoughCostVisible(false);
    widget.SetNameAlone();
    widget.RefreshView();
    _isLayoutDirty = true;
    return widget;
}

CardWithCost& HandView::CreateHandCard(ShownCard card) {
    // Empty widgets would shift the index at which the card is inserted.
    DropEmptyWidgets();
    CardProperty& property = *card.Get();
    // The stored index is the place asked for: in a hand of three, 1 inserts after the first card,
    // while -1 or 5 appends. Leaving -1 behind makes `FanOut` see the card as not yet placed.
    const std::int32_t index = std::exchange(property.handIndexLogical, -1);
    property.state = CardViewState::InHand;
    CardWithCost& widget = Take(std::move(card));
    widget.mouseDownCallBack = _onPress;
    _hand.insert(index < 0 || index > Count() ? _hand.end() : _hand.begin() + index, widget);
    return widget;
}

// A card in flight gets no press callback, since `Recycle` has cleared the one from its time in
// the hand.
CardWithCost& HandView::CreateTweenCard(ShownCard card) {
    CardWithCost& widget = Take(std::move(card));
    _flights.push_back({.widget = widget});
    return widget;
}

void HandView::Recycle(CardWithCost& widget) {
    const bool wasInHand = std::erase(_hand, &widget) > 0;
    const auto isOfWidget = [&](const Flight& flight) { return flight.widget == &widget; };
    // A widget in neither list is back in the pool already. Adding it again would let two cards
    // share it.
    if (!wasInHand && std::erase_if(_flights, isOfWidget) == 0) return;
    _isLayoutDirty |= wasInHand;
    widget.Release();
    widget.SetActive(false);
    widget.mouseDownCallBack = nullptr;
    _pool.emplace_back(widget);
}

void HandView::ReleaseAllCards() {
    while (!_hand.empty()) Recycle(*_hand.back());
}

// A script may have recycled a widget's card.
void HandView::DropEmptyWidgets() {
    // Goes backwards because `Recycle` erases from the list being walked.
    for (std::size_t i = _hand.size(); i-- > 0;) {
        if (_hand[i]->card() == nullptr) Recycle(*_hand[i]);
    }
}

// Affects widgets in flight; one in the hand is left alone. The delays count calls of
// `HandCardPositionHandler`.
void HandView::RecycleLater(CardWithCost& destroyed, std::int32_t hideDelay, std::int32_t destroyDelay) {
    for (Flight& flight : _flights) {
        if (flight.widget == &destroyed) flight = {destroyed, true, hideDelay, destroyDelay};
    }
}

void HandView::RefreshCardView() {
    for (const Ref<CardWithCost>& widget : _hand) widget->RefreshView();
    _leaderCard->RefreshView();
}

void HandView::HandCardPositionHandler(const CardWidget* pressed) {
    DropEmptyWidgets();
    // Pressing another card, or letting go, moves the neighbours and so calls for a new layout.
    _isLayoutDirty |= std::exchange(_lastPressed, pressed) != pressed;
    FanOut(pressed);
    // The flag is cleared after `FanOut`, which still reads it.
    if (std::exchange(_isLayoutDirty, false)) RestackWidgets(pressed);
    CountDownDestroyed();
}

// The cards on both sides of a pressed one lean away from it. The leader card is to the right of them all.
void HandView::FanOut(const CardWidget* pressed) {
    const auto slotX = [this](std::int32_t i) {
        return BattleUIConfig::GetCardPositionByCardIndex(Count(), i).position.x;
    };
    // Index 0 is the rightmost card. Cards before the pressed one move right, those after it left,
    // once `side` has flipped at the end of the loop. A pressed leader card sends them all left,
    // and without a press they keep their plain slots.
    float side = pressed == nullptr ? 0 : pressed->IsLeader() ? -1 : 1;
    for (std::int32_t i = 0; i < Count(); ++i) {
        CardWithCost& widget = *GetCard(i);
        CardProperty& card = *widget.cardProperty();
        const bool isPressed = &widget == pressed;
        const bool isMisplaced = _isLayoutDirty || card.handIndexLogical != i;
        // The last card has no neighbour on its left and the pressed one is stacked on top, so
        // both show the name in full.
        if (isMisplaced)
            isPressed || i + 1 == Count() ? widget.SetNameAlone() : widget.SetNameBeside(slotX(i) - slotX(i + 1));
        // A running move isn't interrupted. The -1 differs from each slot number, so the card
        // still counts as misplaced in later calls, when the dirty flag is long cleared.
        if (isMisplaced && widget.isTweening()) {
            card.handIndexLogical = -1;  // gets its slot once its move is over
        } else if (isMisplaced) {
            auto [position, rotation] = BattleUIConfig::GetCardPositionByCardIndex(Count(), i);
            position.x += side * BattleUIConfig::unpressOffsetX;
            rotation.z -= isPressed ? 0 : side * BattleUIConfig::unpressOffsetRZ;
            widget.SetPosition(position, BattleUIConfig::dealCardTime);
            widget.SetRotation(rotation, BattleUIConfig::dealCardTime);
            // Remembering the slot keeps later calls from starting the same tween again.
            card.handIndexLogical = i;
        }
        if (isPressed) side = -1;
    }
}

// Each call puts a widget behind all its siblings in the order, so the result is the hand, then
// the flights, then the pressed card, with later ones drawn on top.
void HandView::RestackWidgets(const CardWidget* pressed) const {
    for (const Ref<CardWithCost>& widget : _hand) widget->GetTransform().SetAsLastSibling();
    for (const Flight& flight : _flights) flight.widget->GetTransform().SetAsLastSibling();
    if (pressed != nullptr) pressed->GetTransform().SetAsLastSibling();
}

void HandView::CountDownDestroyed() {
    for (std::size_t i = _flights.size(); i-- > 0;) {
        Flight& flight = _flights[i];
        if (!flight.isDestroyed) continue;
        // Decremented before the test: a delay of 0 hides the card in the next call, a delay of 2
        // in the third.
        if (--flight.hideDelayFrameLeft < 0) flight.widget->SetActive(false);
        // `Recycle` erases this flight, so `flight` must not be used after it. Going backwards
        // keeps the remaining indices right.
        if (--flight.destroyDelayFrameLeft < 0) Recycle(*flight.widget);
    }
}

void HandView::HandleCardCooldown(const TeamData& team, const CardWidget* pressed) {
    DropEmptyWidgets();
    for (const Ref<CardWithCost>& widget : _hand) ShowUsability(*widget, widget.Get() == pressed);
    const CardSystem& cards = team.cardSystem();
    _leaderCard->SetEnable(!isCardLocked && cards.isLeaderCardEnable());
    // The bar shows what is left: a progress of 0.75 gives 0.25. While cards are locked it stays
    // where it was.
    if (!isCardLocked) _leaderCard->ShowProgress(1 - cards.GetLeaderCardProgressPercent(), BarChange::Glide);
}

// Needs a widget that holds a card, hence the `DropEmptyWidgets` in the caller. A card without an
// owner counts as one whose owner is dead.
void HandView::ShowUsability(CardWithCost& widget, bool isPressed) const {
    const Card& card = *widget.card();
    const bool isBlack = card.ca().color == Enum_Cards::Color::Black;
    const bool isTooDear = !widget.shown.IsEnoughCost();
    const bool isOwnerDead = card.owner == nullptr || !card.owner->isAlive;
    widget.SetNotEnoughCostVisible(isTooDear && !isBlack);
    // Usability goes through the cooldown as plain 1 or 0, so a card that becomes usable pops
    // unless it is pressed.
    widget.SetCooldown(isBlack || isTooDear || isCardLocked || isOwnerDead || IsBanCardView(widget) ? 1 : 0, isPressed);
}

CardWithCost* HandView::GetCard(std::int32_t cardIndex) const {
    return cardIndex >= 0 && cardIndex < Count() ? &*_hand[static_cast<std::size_t>(cardIndex)] : nullptr;
}

CardWithCost* HandView::FindByUniqueId(std::int32_t handCardUniqueId) const {
    for (const Ref<CardWithCost>& widget : _hand) {
        const CardProperty* card = widget->cardProperty();
        if (card != nullptr && card->cardUniqueId == handCardUniqueId) return widget.Get();
    }
    return nullptr;
}

CardWidget* HandView::FindWidget(std::int32_t handCardUniqueId, bool isLeaderCard) const {
    if (isLeaderCard) return &leaderCard();
    return FindByUniqueId(handCardUniqueId);
}

bool HandView::IsBanCardView(const CardWidget& card) const {
    if (card.card() == nullptr) return true;
    // `exceptionIndex` counts from 1 and 0 means none: 2 exempts the card in slot 1. A card still
    // waiting for its slot has -1, which gives 0 and can't match.
    const bool isExempt = card.IsLeader() ? guideLock.allowsLeader
                                          : guideLock.exceptionIndex > 0 &&
                                                guideLock.exceptionIndex == card.cardProperty()->handIndexLogical + 1;
    // The exemption lifts just this lock; a ban on the card or its owner below still holds.
    if (guideLock.isOn && !isExempt) return true;
    Unit* owner = card.card()->owner;
    return card.shown.Has(SpecialEffect::CardViewBanUse) ||
           (owner != nullptr && owner->buffSystem().Has(SpecialEffect::CardViewBanUse));
}

}  // namespace rail::battle
