/*
 * Turns posted card changes into flights between zones or into changes on a widget that is already
 * there. `AddCardViewOperation` stores its own copy of what a request needs, and
 * `UpdateCardViewOperation` works the queue off from the front. `FindRoute` decides between the
 * two kinds. A flight goes through `Fly`, `PlaceAtStart` and `StartMove`, and ends in `Land`. The
 * counters in `_busySteps` link the operations: a flight raises them, and later ones wait until
 * their zone is down to zero.
 */
#include "battle/view/cards/card_view_queue.h"

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_factory.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/point_sn.h"
#include "battle/view/cards/choice_panel.h"
#include "battle/view/cards/hand_view.h"
#include "battle/view/screen/card_piles.h"
#include "battle/view/screen/card_use.h"
#include "battle/view/screen/screen_sounds.h"
#include "battle/view/screen/trail_creator.h"
#include "records/battle_config_ca.h"
#include "records/card_ca.h"

namespace rail::battle {

using Enum_Cards::CardEffect;

// One row of the flight table: where a card starts, where it ends, what it waits for and how it
// moves.
struct CardViewQueue::Route {
    // The first four can be busy. `New` is a card that was just created.
    enum Zone : std::uint8_t { Deck, Hand, Grave, New, Choice, Gone, None };

    CardViewAction action;
    Zone from, to;
    // Used as an index into `_busySteps`, so it must be one of the first four zones, or `None` for
    // a flight that starts as soon as it reaches the front.
    Zone waitsFor;
    CardMove move;
};

// Returns null for an action without a flight, which then changes a widget in place. The table is
// static, so a returned route stays valid for the callback that `Fly` leaves with the widget.
const CardViewQueue::Route* CardViewQueue::FindRoute(CardViewAction action) {
    using enum CardViewAction;
    using R = Route;
    // clang-format off
    static constexpr Route routes[] = {
        // action               from       to        waits for
        {SysShuffle,            R::Grave,  R::Deck,  R::Grave, CardMoves::Shuffle},
        {DeckDrawToHand,        R::Deck,   R::Hand,  R::Deck,  CardMoves::DeckDraw},
        {DeckDrawToGrave,       R::Deck,   R::Grave, R::Deck,  CardMoves::DeckDrawToGrave},
        {DeckSearchToHand,      R::Deck,   R::Hand,  R::Deck,  CardMoves::DeckSearch},
        {DeckSearchToGrave,     R::Deck,   R::Grave, R::Deck,  CardMoves::DeckDrawToGrave},
        {ChooseCardDeckToGrave, R::Deck,   R::Grave, R::Deck,  CardMoves::DeckDrawToGrave},
        {DeckDestroy,           R::Deck,   R::Gone,  R::Deck,  CardMoves::DeckDestroy},
        {HandToDeck,            R::Hand,   R::Deck,  R::Hand,  CardMoves::HandToDeck},
        {HandToGrave,           R::Hand,   R::Grave, R::None,  CardMoves::HandToGrave},
        {HandDestroy,           R::Hand,   R::Gone,  R::Hand,  CardMoves::HandToDestroy},
        {CreateToDeck,          R::New,    R::Deck,  R::New,   CardMoves::CreateCardToDeck},
        {CreateToHand,          R::New,    R::Hand,  R::New,   CardMoves::CreateCardToHand},
        {CreateToGrave,         R::New,    R::Grave, R::New,   CardMoves::CreateCardToGrave},
        {CreateToDestroy,       R::New,    R::Gone,  R::New,   CardMoves::CreateCardToDestroy},
        {GraveSearchToHand,     R::Grave,  R::Hand,  R::Grave, CardMoves::GraveSearchToHand},
        {GraveSearchToDeck,     R::Grave,  R::Deck,  R::Grave, CardMoves::GraveSearchToDeck},
        {GraveDestroy,          R::Grave,  R::Gone,  R::Grave, CardMoves::GraveDestroy},
        {TeamCardToDeck,        R::Choice, R::Deck,  R::None,  CardMoves::CreateCardToDeck},
        {ChooseCardDeckToHand,  R::Choice, R::Hand,  R::None,  CardMoves::CreateCardToHand},
    };
    // clang-format on
    const Route* found = std::ranges::find(routes, action, &Route::action);
    return found == std::end(routes) ? nullptr : found;
}

// The operation may wait for many steps, so it can't rely on the lent buff. It gets a new one of
// the same id, with the snapshot carried over only for buffs that views use.
BuffBase& CardViewQueue::CopyOf(const BuffBase& lent) {
    BuffBase& copy = *Peers().buffFactory->Produce<BuffBase>(lent.ca().id);
    if (CardProperty::IsForViews(copy)) copy.SetSnapshot(lent.GetSnapshot());
    return copy;
}

void CardViewQueue::AddCardViewOperation(const CardViewRequest& request) {
    // A request without a card has nothing to show and is dropped, without taking a place in the
    // queue.
    if (request.cardProperty == nullptr || request.cardProperty->card() == nullptr) return;
    Operation& operation =
        _operations.emplace_back(Operation{.request = request, .card = ShownCard(*request.cardProperty)});
    if (request.buff != nullptr) operation.buff = HeldProduct(&CopyOf(*request.buff));
    // The operation now holds its own card and buff. The borrowed pointers are cleared so that
    // nobody follows them later.
    operation.request.cardProperty = nullptr;
    operation.request.buff = nullptr;
}

// Runs operations until one has to wait, then counts each zone down by one step. A flight that
// sets a delay of 3 leaves 2 after this call, so a flight that needs the zone starts in the third
// call after it. With a delay of 0 it can follow in the same call.
void CardViewQueue::UpdateCardViewOperation() {
    while (!_operations.empty() && ExcuteCardViewOperation(_operations.front())) _operations.pop_front();
    for (std::int32_t& steps : _busySteps) steps = std::max(steps - 1, 0);
}

// Returning true removes the operation from the queue, whether it was played or had nothing left
// to act on.
bool CardViewQueue::ExcuteCardViewOperation(Operation& operation) {
    if (operation.card.Get() == nullptr) return true;  // a script recycled it
    const Route* route = FindRoute(operation.request.action);
    // Changes in place ignore busy zones, but still wait behind earlier operations, so they find
    // the widgets those have made.
    if (route == nullptr) {
        ChangeInPlace(operation);
        return true;
    }
    if (route->waitsFor != Route::None && _busySteps[route->waitsFor] > 0) return false;
    Fly(*route, operation);
    // Comes after `Fly`, which still asks the panel where the picked card lies.
    if (route->from == Route::Choice || route->action == CardViewAction::ChooseCardDeckToGrave)
        _parts.choice.CloseAfterPick();

    const auto* delay =
        BattleUIConfig::cardViewOperationIntervalFrameDic.Find(static_cast<std::int32_t>(route->action));
    // An action without an entry keeps no zone busy, so the next operation may start at once.
    if (delay == nullptr) return true;
    // The order must match the first four values of `Zone`, as both arrays are indexed by them.
    const std::array steps{delay->deckDelay, delay->handDelay, delay->graveDelay, delay->createDelay};
    // The longer wait wins: with 5 steps left and a new delay of 3 the zone stays busy for 5.
    std::ranges::transform(_busySteps, steps, _busySteps.begin(), std::ranges::max);
    return true;
}

// Takes the card out of the operation, so whatever is needed from it is read before the widget is
// made.
void CardViewQueue::Fly(const Route& route, Operation& operation) {
    HandView& hand = _parts.hand;
    // Counted before the new widget joins the hand. `PlaceAtStart` adds the arriving card itself.
    const std::int32_t handCount = hand.Count();
    const CardCA& record = operation.card.Get()->card()->ca();
    const std::int32_t drawEffectId = operation.card.Get()->appearEffectID;
    // A card bound for the hand gets a widget that stays there. Other flights use a temporary one,
    // which `Land` gives back.
    CardWithCost& widget = route.to == Route::Hand ? hand.CreateHandCard(std::move(operation.card))
                                                   : hand.CreateTweenCard(std::move(operation.card));
    PlaceAtStart(widget, route, operation.request, handCount);

    if (route.from == Route::New) {
        // The card's own creation effect is used if it has one and the card is to stay. A card
        // created only to be destroyed gets the general appear effect.
        const bool hasOwn = route.to != Route::Gone && record.createEffectId.id > 0;
        // Must come before `StartMove`, because a `Show` step acts while the move is being built
        // and would be undone by hiding the widget later.
        widget.SetActive(false);
        widget.AddCardEffect((hasOwn ? record.createEffectId : record.appearEffectId).id, CardEffect::Appear);
    }
    if (route.action == CardViewAction::DeckDrawToHand) widget.AddCardEffect(drawEffectId, CardEffect::Appear);
    if (route.action == CardViewAction::SysShuffle) _parts.sounds.PlaySoundCardRefresh();
    if (route.from == Route::Deck && route.to != Route::Gone) _parts.sounds.PlaySoundCardLeaveDeck();
    // A discarded card also takes the route from hand to grave, but only a card that was used
    // leaves a trail.
    const bool isUsed = widget.cardProperty()->cardSource != CardProperty::discarded;
    if (route.action == CardViewAction::HandToGrave && isUsed) LeaveTrail(widget);
    // `Rise` and the tweens begin at the present pose, so this comes after `PlaceAtStart`.
    widget.StartMove(route.move, _parts.piles.zones(), [this, &route, &widget] { Land(route, widget); });
}

// Sets the pose from which the flight starts, in the space of the hand's node. Cards from a pile
// start there, and picked cards where the panel shows them. Created cards start above their
// target.
void CardViewQueue::PlaceAtStart(CardWithCost& widget, const Route& route, const CardViewRequest& request,
                                 std::int32_t handCount) {
    const CardZones& zones = _parts.piles.zones();
    HandView& hand = _parts.hand;
    engine::Vector3 position, rotation, scale{1, 1, 1};
    if (route.from == Route::Deck || route.from == Route::Grave) {
        position = route.from == Route::Deck ? zones.deckPosition : zones.gravePosition;
        rotation = route.from == Route::Deck ? BattleUIConfig::deckRotation : BattleUIConfig::graveRotation;
        scale = BattleUIConfig::graveScale;
    } else if (route.from == Route::Choice) {
        position = hand.Node().InverseTransformPoint(_parts.choice.CardPositionOf(request.cardIndex));
    } else if (route.from == Route::Hand) {
        // A card that was played the moment it arrived has no widget in the hand.
        if (CardWithCost* leaving = hand.FindByUniqueId(request.handCardUniqueId)) {
            // The new widget takes over the place of the old one, so the position is read before
            // the old one is recycled. `_parts.cardUse` must let go of it before that too.
            position = leaving->GetTransform().LocalPosition();
            _parts.cardUse.Forget(*leaving);
            hand.Recycle(*leaving);
        }
    } else if (route.to == Route::Deck || route.to == Route::Grave) {
        position = route.to == Route::Deck ? zones.createToDeckPosition() : zones.createToGravePosition();
    } else {
        // The layout depends on the number of cards. With 4 in the hand, a card that joins is
        // placed as one of 5, while a card that will be destroyed is placed among the 4.
        const std::int32_t cardNum = handCount + (route.to == Route::Hand ? 1 : 0);
        position = BattleUIConfig::GetCardPositionByCardIndex(cardNum, request.cardIndex).position;
        position.y += 150;
    }
    widget.SetPose(position, rotation, scale);
}

void CardViewQueue::LeaveTrail(const CardWithCost& used) const {
    const engine::Transform& hand = _parts.hand.Node();
    // Views of the interface's bullets lie directly on the canvas.
    const auto onCanvas = [&](engine::Vector3 inHand) {
        // Goes from the hand's space to the world and from there to the space of the root.
        return PointSN::FromVector3(hand.Root().InverseTransformPoint(hand.TransformPoint(inHand)));
    };
    const PointSN start = onCanvas(used.GetTransform().LocalPosition());
    const PointSN grave = onCanvas(_parts.piles.zones().gravePosition);
    _parts.trails.CreateTrail(start.x_SN, start.y_SN, 0, grave.x_SN, grave.y_SN, 0);
}

// Runs when the move completes. Only a card that went to the hand keeps its widget, so the others
// must not be used after this.
void CardViewQueue::Land(const Route& route, CardWithCost& widget) {
    if (route.to == Route::Deck) return _parts.hand.Recycle(widget);
    if (route.to == Route::Grave) return CardTweeningFinishToGrave(widget);
    if (route.to == Route::Gone) return CardTweeningFinishDestroy(widget);
    if (route.from == Route::Deck) _parts.sounds.PlaySoundCardToHand();
}

void CardViewQueue::CardTweeningFinishToGrave(CardWithCost& widget) {
    _parts.sounds.PlaySoundCardToGrave();
    _parts.piles.ShowGraveEffect();
    // Comes last, as the widget is given up here.
    _parts.hand.Recycle(widget);
}

void CardViewQueue::CardTweeningFinishDestroy(CardWithCost& widget) {
    const Card* card = widget.card();
    if (card == nullptr) return _parts.hand.Recycle(widget);
    // A card's own value counts only above zero: own 12 and usual 30 give 12, own 0 and usual 30
    // give 30.
    const auto orElse = [](std::int32_t own, std::int32_t usual) { return own > 0 ? own : usual; };
    widget.AddCardEffect(orElse(card->GetDestroyEffectId(), Peers().config->cardDestroyEffectId.id),
                         CardEffect::Destroy);
    // Unlike the other ends, this one keeps the widget for a while, first until it is hidden and
    // then until it is destroyed.
    _parts.hand.RecycleLater(widget, orElse(card->temporaryViewHideDelay, BattleUIConfig::cardDestroyDelayFrame),
                             orElse(card->temporaryViewDestroyDelay, BattleUIConfig::cardDestroyDelayFrame));
}

void CardViewQueue::ChangeInPlace(Operation& operation) {
    using enum CardViewAction;
    const CardViewRequest& request = operation.request;
    // Concerns the pile as a whole, so no widget is looked up.
    if (request.action == ChangeCardGrave) return _parts.piles.ShowGraveEffect();
    CardProperty& card = *operation.card.Get();
    // The two buff actions clear the leader flag of the lookup, even for a leader card.
    const bool isForHandOnly = request.action == AddCardViewBuff || request.action == DispelCardViewBuff;
    CardWidget* widget = _parts.hand.FindWidget(request.handCardUniqueId, card.isLeaderCard && !isForHandOnly);
    // The widget may have left the hand while the operation waited. The change is then dropped,
    // not tried again.
    if (widget == nullptr) return;

    switch (request.action) {
        // The index is reset before the card is handed to the widget, and the rest is the same as
        // for a leader card.
        case ChangeCardHand: card.handIndexLogical = -1; [[fallthrough]];
        case ChangeLeaderCard:
            widget->shown = std::move(operation.card);
            widget->AddCardEffect(Peers().config->cardChangeEffectId.id, CardEffect::Change);
            break;
        case AddCardViewEffect:
        case RemoveCardEffect:
            // Both actions replace the effect of this id. Removing leaves an inactive one in its
            // place.
            if (request.buffId > 0) widget->SetCardEffect(request.buffId, request.action == AddCardViewEffect);
            break;
        case SyncCardTag: widget->SyncCardTag(*card.card()); break;
        // The widget's card takes over the copy, so the operation must let go of it.
        case AddCardViewBuff: widget->cardProperty()->AddBuff(operation.buff.Release()); break;
        case DispelCardViewBuff:
            // Here the copy is only read. It stays with the operation and goes when that is
            // popped.
            if (const BuffBase* buff = operation.buff.Get()) widget->shown.ApplyDispel(*buff);
            break;
        default: break;
    }
}

}  // namespace rail::battle
