// How cards get into the hand and the other piles: dealing, drawing, choosing and searching.

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_notices.h"
#include "battle/cards/card_system.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "records/battle_config_ca.h"
#include "records/buff_change_card_lasting_ca.h"
#include "records/card_ca.h"
#include "records/order_draw_card_fvo.h"

namespace rail::battle {

// What one dealing request does.
struct CardSystem::DealRule {
    // Where the card ends up. DeckTop is index 0 and DeckBottom is the index after the last card.
    // Nowhere means that the card is shown and then destroyed.
    enum class To { Hand, DeckAtRandom, DeckTop, DeckBottom, Grave, Nowhere };

    // The key of the row. Place also stores it as the card's cardSource, so after a fallback the
    // source names the fallback and not what was asked for.
    CardViewState request;
    To to;
    CardViewAction view = CardViewAction::Null;
    // Dealt instead when the hand is full, or when a new card can't be kept. `OutHand`: the request never fails.
    CardViewState fallback = CardViewState::OutHand;
    // Passed on to the draw condition when the card enters the hand; for the graveyard it decides
    // whether CardLeaveDeck is announced.
    bool isFromDeck = false;

    // A creation is known by its fallback, so a new row for created cards must name
    // CreateToDestroy there. The CreateToDestroy row itself has no fallback and doesn't count as
    // one.
    bool IsCreation() const { return fallback == CardViewState::CreateToDestroy; }
};

namespace {

// The newest live "ExchangeCard" buff of the owner that names the card's original skill turns it into another.
void ApplyLastingReplacement(CardProperty& card) {
    // The caller must have checked that the instance has a card; its owner is used without a test.
    Unit& owner = *card.card()->owner;
    for (const auto& buff : owner.buffSystem().GetSpecialLink<SpecialEffect::ExchangeCard>().Live().NewestFirst()) {
        // The first match ends the search, so one dealing replaces a card once at most and a
        // replacement is not replaced again.
        if (buff.ca().originalCardID.id == card.originalSkillID) {
            return card.ReplaceCard(buff.ca().destinationCardID.id, owner);
        }
    }
}

}  // namespace

// Rows are filled in member order, and what a row leaves out takes the default of DealRule. Each
// fallback named here must have a row of its own, as DealCard uses the result for it without a
// null check.
const CardSystem::DealRule* CardSystem::FindDealRule(CardViewState state) {
    using enum Enum_Cards::CardViewState;
    using To = DealRule::To;
    using View = CardViewAction;
    // clang-format off
    static constexpr DealRule rules[] = {
        // request              to                view                         fallback               isFromDeck
        {Draw,                  To::Hand,         View::DeckDrawToHand,        DrawToGrave,           true},
        {SearchFromDeck,        To::Hand,         View::DeckSearchToHand,      SearchFromDeckToGrave, true},
        {SearchFromGrave,       To::Hand,         View::GraveSearchToHand,     SearchFromGraveToDeck},
        {ChooseCardToHand,      To::Hand,         View::ChooseCardDeckToHand},
        {DrawToGrave,           To::Grave,        View::DeckDrawToGrave,       OutHand,               true},
        {SearchFromDeckToGrave, To::Grave,        View::DeckSearchToGrave,     OutHand,               true},
        {ChooseCardToGrave,     To::Grave,        View::ChooseCardDeckToGrave, OutHand,               true},
        {SearchFromGraveToDeck, To::DeckAtRandom, View::GraveSearchToDeck},
        {TeamCardToDeck,        To::DeckAtRandom},
        {CreateToHand,          To::Hand,         View::CreateToHand,          CreateToDestroy},
        {CreateToGrave,         To::Grave,        View::CreateToGrave,         CreateToDestroy},
        {CreateToDeck,          To::DeckAtRandom, View::CreateToDeck,          CreateToDestroy},
        {CreateToDeckTop,       To::DeckTop,      View::CreateToDeck,          CreateToDestroy},
        {CreateToDeckBottom,    To::DeckBottom,   View::CreateToDeck,          CreateToDestroy},
        {CreateToDestroy,       To::Nowhere,      View::CreateToDestroy},
    };
    // clang-format on
    const DealRule* found = std::ranges::find(rules, state, &DealRule::request);
    return found == std::end(rules) ? nullptr : found;
}

// Returns true when the rule that was finally applied leads to the hand and the instance has
// survived it. A draw with a full hand ends in the graveyard and gives false; so does a card that
// is played and destroyed on arrival.
bool CardSystem::DealCard(CardProperty& card, CardViewState state, bool isSkill, bool isOverHandCard) {
    HOT_PATCH(CardSystem, DealCard, card, state, isSkill, isOverHandCard);
    if (card.card() == nullptr) return false;
    // Comes before CanDeal, because the new card may have another type, and the type decides
    // whether it can be kept outside the hand.
    ApplyLastingReplacement(card);
    const DealRule* rule = FindDealRule(state);
    if (rule == nullptr) return false;

    CardPile::Remove(card);
    // One step only: the fallback is not tested again. With a full hand, Draw becomes DrawToGrave
    // and CreateToHand becomes CreateToDestroy.
    if (!CanDeal(card, *rule, isOverHandCard)) rule = FindDealRule(rule->fallback);
    Place(card, *rule);
    return rule->to == DealRule::To::Hand && !card.isRecycled;
}

// A rule without a fallback always passes, so ChooseCardToHand doesn't look at the hand limit
// itself. A creation also needs IsCardFull to be false. For the deck and the graveyard the last
// test is reached by creations alone: a Derive card can't lie there, so it goes to
// CreateToDestroy.
bool CardSystem::CanDeal(const CardProperty& card, const DealRule& rule, bool isOverHandCard) const {
    if (rule.fallback == CardViewState::OutHand) return true;
    if (rule.IsCreation() && IsCardFull()) return false;
    return rule.to == DealRule::To::Hand ? IsHandCardNotFull(isOverHandCard) : !card.card()->isDestroyOutHand();
}

void CardSystem::Place(CardProperty& card, const DealRule& rule) {
    using To = DealRule::To;
    card.cardSource = rule.request;
    switch (rule.to) {
        case To::Hand:
            hand.AddLast(card);
            EnterHand(card, rule.view, rule.isFromDeck);
            break;
        case To::Grave:
            card.state = CardViewState::InGrave;
            // Shown before it is linked, but announced after it, so that listeners already find
            // the card in the graveyard.
            PostCardView(rule.view, card);
            graveyard.AddFirst(card);
            if (rule.isFromDeck) AnnounceCard(Events::CardLeaveDeck, card);
            AnnounceCard(Events::CardEnterGrave, card);
            break;
        case To::DeckAtRandom:
        case To::DeckTop:
        case To::DeckBottom:
            // With five cards in the deck, the top is index 0 and the bottom index 5.
            card.state = CardViewState::InDeck;
            // A card that moves is shown before it is linked into the deck, a created one after
            // it. Keep the two calls apart, as the deck differs between them.
            if (!rule.IsCreation()) PostCardView(rule.view, card);
            // At random a card never becomes the bottom one. An empty deck takes a draw too.
            deck.AddByIndex(card, rule.to == To::DeckTop      ? 0
                                  : rule.to == To::DeckBottom ? deck.count()
                                                              : RandomDeckIndex(deck.count()));
            if (rule.IsCreation()) PostCardView(rule.view, card);
            AnnounceCard(Events::CardInDeck_AnyWay, card);
            break;
        case To::Nowhere:
            // Shown before CreateToDestroy, which may recycle the card and its instance. The index
            // is that of the last hand card: 3 with four cards, -1 with an empty hand.
            PostCardView(rule.view, card, hand.count() - 1);
            card.card()->CreateToDestroy();
            break;
    }
}

// For a card that has just been linked into the hand.
void CardSystem::EnterHand(CardProperty& card, CardViewAction view, bool isDeck2Hand) {
    card.cardUniqueId = GetHandCardUniqueId();
    card.state = CardViewState::InHand;
    // Read before the renumbering below gives the card its place in the hand. ChoseDeckCard has
    // left the place in the offer here, and the view needs that one for a chosen card.
    const std::int32_t offerIndex = card.handIndexLogical;
    HandleHandIndexLogical();
    PostCardView(view, card, view == CardViewAction::ChooseCardDeckToHand ? offerIndex : card.handIndexLogical,
                 card.cardUniqueId);

    card.InHand();
    if (card.isRecycled) return;  // played at once and destroyed by that, or banished by its own buff
    // Queued for InHandOver, which runs the in-hand-over buff once the batch ends. The entry is a
    // ProductUse, so it yields null if the instance is recycled before that.
    _inHandOver.emplace_back(&card);
    // Battle statistics are kept for Team1 only.
    if (card.card()->owner->Side() == Enum_Unit::Side::Team1) {
        _teamData.battleData().RecordSkillInfo(card.card(), SkillFlow::take, 1);
        _teamData.battleData().RecordSkillInfo(card.card(), SkillFlow::level, card.GetCardLv());
    }
    Peers().events->Broadcast(Events::LeaderConditionDrawCard2HandCount, &card, isDeck2Hand);
    if (const BuffSystem* buffs = card.FindBuffSystem()) {
        for (CardEffectRole& buff : buffs->GetSpecialLink<SpecialEffect::CardEffect>().Live()) buff.AddEffect(card);
    }
}

// Gives a new instance its id and turns the position into a creation request. A position without a
// case is dealt nowhere. Both announcements go out whatever became of the card, even if it was
// destroyed for lack of room.
void CardSystem::DealNewCard(CardProperty& cardProperty, CardPositionType cardType, bool isSkill, bool isOverHandCard) {
    HOT_PATCH(CardSystem, DealNewCard, cardProperty, cardType, isSkill, isOverHandCard);
    cardProperty.state = CardViewState::OutHand;
    cardProperty.GetCardUniqueId();
    const auto deal = [&](CardViewState request) { DealCard(cardProperty, request, isSkill, isOverHandCard); };
    switch (cardType) {
        case CardPositionType::Deck: deal(CardViewState::CreateToDeck); break;
        case CardPositionType::Hand: deal(CardViewState::CreateToHand); break;
        case CardPositionType::Grave: deal(CardViewState::CreateToGrave); break;
        case CardPositionType::DeckBottom: deal(CardViewState::CreateToDeckBottom); break;
        case CardPositionType::DeckTop: deal(CardViewState::CreateToDeckTop); break;
        default: break;
    }
    AnnounceCard(Events::CombineCard_CopyCard, cardProperty);
    AnnounceCard(Events::GuildanceCondition_CreateCard, cardProperty);
}

void CardSystem::DrawCard(std::int32_t num, bool isSkill, bool isNeedShuffle) {
    DrawCard(num, nullptr, isSkill, isNeedShuffle, false, false);
}

// Returns how many cards were not drawn. Asked for 3 with room for 2 and enough cards in the deck,
// it returns 1. Under a draw ban it returns num unchanged and opens no batch. The action is called
// just for cards that stay in the hand, but one that is played at once still counts as drawn.
std::int32_t CardSystem::DrawCard(std::int32_t num, const std::function<void(CardProperty&)>& action, bool isSkill,
                                  bool isNeedShuffle, bool isReturnWhenShiffle, bool isOverHandCard) {
    HOT_PATCH(CardSystem, DrawCard, num, action, isSkill, isNeedShuffle, isReturnWhenShiffle, isOverHandCard);
    if (isBanDrawCard) return num;
    InHandStart();
    for (; num > 0 && IsHandCardNotFull(isOverHandCard); --num) {
        // CheckDeck has to stand before isReturnWhenShiffle, so that it also runs for callers who
        // don't want to stop on its result. It may change the deck, so the first card is read
        // after it.
        if (isNeedShuffle && CheckDeck() && isReturnWhenShiffle) break;
        CardProperty* card = deck.first();
        if (card == nullptr) break;
        if (DealCard(*card, CardViewState::Draw, isSkill, isOverHandCard) && action) action(*card);
    }
    InHandOver(-1);
    return num;
}

void CardSystem::DrawCardToStartNum() {
    HOT_PATCH(CardSystem, DrawCardToStartNum);
    // Negative when the hand already holds more than the start number: 5 - 7 gives -2, and the
    // loop in DrawCard then draws nothing.
    DrawCard(Peers().config->handCardStartNum - hand.count());
}

void CardSystem::DrawCardAfterBattle() {
    HOT_PATCH(CardSystem, DrawCardAfterBattle);
    DrawCard(_teamData.GetIntValue(Enum_Unit::TeamAttritebuteType::DrawCardAfterBattle));
}

void CardSystem::DrawCardAfterDiscardBtnClick() {
    HOT_PATCH(CardSystem, DrawCardAfterDiscardBtnClick);
    // Read before the buffs run, so what they do to the attribute doesn't change this draw.
    const std::int32_t num = _teamData.GetIntValue(Enum_Unit::TeamAttritebuteType::DrawCardAfterDiscardBtn);
    bool isCancelled = false;
    for (DiscardButtonRole& buff :
         _teamData.buffSystem().GetSpecialLink<SpecialEffect::DiscardBtnExtra>().WithEnded()) {
        // No early exit: every buff gets its turn, and a single true is enough to drop the normal
        // draw.
        if (buff.Excute(num)) isCancelled = true;
    }
    if (!isCancelled) DrawCard(num);
}

void CardSystem::DiscardAllHandCards(const DiscardWay& way, BuffBase* buff) {
    // Mind the order: here isDiscardBtn comes before isSkill, while Card::Discard takes isSkill
    // first. All are bools, so a swap would compile.
    DiscardAllHandCards(way.isToGraveyard, way.isDiscardBtn, way.isSkill, buff);
}

void CardSystem::DiscardAllHandCards(bool isToGraveyard, bool isDiscardBtn, bool isSkill, BuffBase* buff) {
    HOT_PATCH(CardSystem, DiscardAllHandCards, isToGraveyard, isDiscardBtn, isSkill, buff);
    const std::int32_t buffId = buff == nullptr ? 0 : buff->ca().id;
    // The id and origin are taken before the loop, since the buff itself may be recycled by the
    // time another one has to be produced from them.
    BuffOrigin origin = buff == nullptr ? BuffOrigin() : buff->Origin();
    Snapshot* copy = nullptr;  // for the later cards, when the first one's buff takes its own away
    // A snapshot that the buff owns goes away with it, so the origin is pointed at a clone that
    // lives until the end of this function. A snapshot owned by someone else is used as it is.
    if (buff != nullptr && origin.snapshot != nullptr && buff->OwnsSnapshot()) {
        copy = origin.snapshot = &Peers().snapshotFactory->NewSnapshot();
        copy->Clone(buff->snapshot());
    }
    // A copy: a discard may draw or banish other cards.
    for (CardProperty* instance : std::vector<CardProperty*>(hand.begin(), hand.end())) {
        // Say there are three cards and the second refuses: the first takes the given buff, a new
        // one is produced for the second, and the third is offered that same one.
        Card* card = instance->card();
        if (card == nullptr) continue;
        // The buff belongs to the first card that accepts it; the next card needs a new one.
        if (buff != nullptr && (buff->isStart() || buff->isRecycled))
            buff = Peers().buffFactory->Produce(buffId, origin, instance);
        card->Discard({.isToGraveyard = isToGraveyard, .isSkill = isSkill, .isDiscardBtn = isDiscardBtn}, buff);
        // Discard may have recycled the card by now. Its owner, skillCA and cardProperty stay
        // readable after that; don't rely on its other fields here.
        if (isDiscardBtn) _teamData.battleData().RecordSkillInfo(card, SkillFlow::card_abandon, 1);
    }
    if (buff != nullptr && !buff->isStart()) buff->Recycle();  // the last card has refused, or there was none
    // Last, because every buff produced in the loop is made from an origin that points to this
    // copy.
    if (copy != nullptr) copy->Recycle();
}

void CardSystem::ChoseTeamCard(std::int32_t cardIndex) {
    HOT_PATCH(CardSystem, ChoseTeamCard, cardIndex);
    CardProperty* card = RemoveTeamCard(cardIndex);
    if (card == nullptr) return;
    card->GetCardUniqueId();
    DealCard(*card, CardViewState::TeamCardToDeck);
    // The TeamCardToDeck row has no view action, so the move is shown from here, where the index
    // in the team's offer is known.
    PostCardView(CardViewAction::TeamCardToDeck, *card, cardIndex);
}

// No batch is open here, so the chosen card never gets its in-hand-over buff. Replays rely on that.
void CardSystem::ChoseDeckCard(std::int32_t cardIndex) {
    HOT_PATCH(CardSystem, ChoseDeckCard, cardIndex);
    CardProperty* card = deck.At(cardIndex);
    if (card == nullptr) return;
    card->GetCardUniqueId();
    card->handIndexLogical = cardIndex;  // until it is in the hand: its flight starts from its place in the offer
    // The room is tested here because the ChooseCardToHand row has no fallback and would add the
    // card to a full hand.
    DealCard(*card, IsHandCardNotFull() ? CardViewState::ChooseCardToHand : CardViewState::ChooseCardToGrave);
}

// As for a deck card, no batch is open.
void CardSystem::ChoseFoundCard(std::int32_t cardId) {
    HOT_PATCH(CardSystem, ChoseFoundCard, cardId);
    CardProperty* offered =
        *std::ranges::find(cardFoundList, cardId, [](const CardProperty* card) { return card->card()->ca().id; });
    if (offered == nullptr) return;
    BattleControlManager& control = *Peers().control;
    control.AddFoundCardNum(cardId);
    // Read and reset in one step, so that the permission to exceed the hand limit covers this
    // choice and not the next.
    const bool isOverHandCard = std::exchange(control.isOverHaneCard, false);
    // A clone is dealt; the offered instance itself stays out of the piles.
    DealNewCard(Peers().cardFactory->CloneCardProperty(*offered), CardPositionType::Hand, true, isOverHandCard);
}

// Like the two grave searches of DealCard, but the card goes to one end of the pile instead of a
// random place. SearchFromGrave with a full hand is handled as SearchFromGraveToDeck, and
// cardSource then says so. Any other state moves nothing, though a lasting replacement has been
// applied by then.
void CardSystem::SearchGraveCard(CardProperty& card, CardViewState state, bool isTop) {
    HOT_PATCH(CardSystem, SearchGraveCard, card, state, isTop);
    if (card.card() == nullptr) return;
    ApplyLastingReplacement(card);
    if (state == CardViewState::SearchFromGrave && IsHandCardNotFull()) {
        card.cardSource = state;
        hand.AddByIndex(card, isTop ? 0 : hand.count());
        EnterHand(card, CardViewAction::GraveSearchToHand, false);
    } else if (state == CardViewState::SearchFromGrave || state == CardViewState::SearchFromGraveToDeck) {
        card.cardSource = CardViewState::SearchFromGraveToDeck;
        card.state = CardViewState::InDeck;
        CardPile::Remove(card);
        PostCardView(CardViewAction::GraveSearchToDeck, card);
        deck.AddByIndex(card, isTop ? 0 : deck.count());
    }
}

// Moves a card to one end of the graveyard without showing or announcing it. Index 0 is the top,
// where Place adds new arrivals.
void CardSystem::TopGraveCard(CardProperty& card, bool isTop) {
    if (card.card() != nullptr) graveyard.AddByIndex(card, isTop ? 0 : graveyard.count());
}

// Batches nest, and the mark counts the open ones. The outermost start alone clears the queue,
// which also drops cards that entered the hand while no batch was open.
void CardSystem::InHandStart() {
    if (_isInHandMark == 0) _inHandOver.clear();
    ++_isInHandMark;
}

void CardSystem::InHandOver(std::int32_t inId) {
    HOT_PATCH(CardSystem, InHandOver, inId);
    inHandBuffId = inId;
    if (_isInHandMark > 0) {
        // One by one: a card's buff may draw more cards, and its own batch then takes all that are left.
        while (!_inHandOver.empty()) {
            const CardProperty* card = _inHandOver.front().Get();
            // Removed before its buff runs, because the buff may add to the queue or empty it. Say
            // A and B wait and A's buff draws C: the inner batch handles B and C, and this loop
            // then finds nothing left.
            _inHandOver.erase(_inHandOver.begin());
            if (card != nullptr) card->card()->HandleBuffInHandOver();
        }
        // Lowered after the loop, so that a batch opened by one of the buffs sees a mark above 0
        // and doesn't clear the waiting cards.
        _isInHandMark = std::max(_isInHandMark - 1, 0);
    }
    // Without an open batch, the queue is dropped and none of its buffs run.
    _inHandOver.clear();
}

void CardSystem::GuildanceDrawCard(const RecordList<OrderDrawCardFVO>& list, Unit& owner) {
    HOT_PATCH(CardSystem, GuildanceDrawCard, list, owner);
    CardFactory& factory = *Peers().cardFactory;
    // One batch spans the whole list, so the in-hand-over buffs wait until the last card is dealt,
    // unless a nested batch runs them earlier.
    InHandStart();
    for (const OrderDrawCardFVO& entry : list) {
        CardProperty& card = factory.ProduceCardProperty(&factory.ProduceCard(entry.skill.id, &owner));
        // Noted before dealing, which may destroy the card at once; the entry then yields null and
        // GuildanceBanishedCard skips it.
        _guildanceOrderCardList.emplace_back(&card);
        DealNewCard(card, CardPositionType::Hand);
    }
    InHandOver(-1);
}

void CardSystem::GuildanceBanishedCard() {
    HOT_PATCH(CardSystem, GuildanceBanishedCard);
    // The member is emptied first, so that banishing can't disturb the list being walked, and a
    // second call finds nothing to do.
    for (const ProductUse<CardProperty>& made : std::exchange(_guildanceOrderCardList, {})) {
        // The card may have been moved since it was dealt, so its present state tells Banished
        // whether it leaves the hand.
        if (const CardProperty* card = made.Get()) card->card()->Banished(card->state == CardViewState::InHand, false);
    }
}

}  // namespace rail::battle
