// Building, shuffling and ordering the deck.

#include <algorithm>

#include "base/text/format.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_notices.h"
#include "battle/cards/card_system.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_screen.h"
#include "core/hotpatch/hot_patch.h"
#include "records/card_ca.h"
#include "records/order_change_card_rank_fvo.h"
#include "records/order_change_deck_card_fvo.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

namespace {

// The count can come from a replay string. One frame has no more unique ids than this anyway.
constexpr std::int32_t mostCopiesOfACard = 999;

}  // namespace

std::int32_t CardSystem::RandomDeckIndex(std::int32_t count) {
    return static_cast<std::int32_t>(SafeMath::RandomIndex(static_cast<std::size_t>(count)));
}

// A skill id below 1, or one whose record is no active skill, is ignored without an error, while a
// cardNum above the limit throws before a single card is made. Zero or less adds nothing.
void CardSystem::AddCardToLibrary(std::int32_t skillId, std::int32_t skillLevel, Unit& owner, std::int32_t cardNum) {
    HOT_PATCH(CardSystem, AddCardToLibrary, skillId, skillLevel, owner, cardNum);
    const auto* skill =
        skillId < 1 ? nullptr : dynamic_cast<const SkillActiveCA*>(Peers().skillFactory->GetCA(skillId));
    if (skill == nullptr) return;
    if (cardNum > mostCopiesOfACard) {
        throw OutOfRangeException(
            Format("skill {0}: cardNum is {1}, expected at most {2}", skill->DebugName(), cardNum, mostCopiesOfACard));
    }
    CardFactory& factory = *Peers().cardFactory;
    for (; cardNum > 0; --cardNum) {
        CardProperty& card = factory.ProduceCardProperty(&factory.ProduceCard(*skill, &owner));
        card.SetCardLv(skillLevel);
        AddCardToLibrary(card, true);
    }
}

void CardSystem::AddCardToLibrary(CardProperty& cardProperty, bool isRandomIndex) {
    HOT_PATCH(CardSystem, AddCardToLibrary, cardProperty, isRandomIndex);
    cardProperty.GetCardUniqueId();
    cardProperty.state = CardViewState::InDeck;
    // With 3 cards in the deck the index is drawn for 4 places, 0 to 3. Place 3 is past the last
    // card, so AddByIndex appends there; without the extra place no card could land at the bottom.
    // An empty deck gives 0.
    deck.AddByIndex(cardProperty, isRandomIndex && deck.count() > 0 ? RandomDeckIndex(deck.count() + 1) : 0);
}

// Refills an empty deck from the graveyard, and refuses to do so again while _isShuffled is set.
// True means that a refill was run, even if the graveyard had nothing to give.
bool CardSystem::CheckDeck() {
    HOT_PATCH(CardSystem, CheckDeck);
    if (deck.count() > 0 || _isShuffled) return false;
    _isShuffled = true;  // first: a listener of the shuffle may draw
    // AddLast takes the card out of the graveyard while the loop is walking it. This works because
    // the pile's iterator fetches the next card beforehand.
    for (CardProperty* card : graveyard) deck.AddLast(*card);
    ShuffleRefilledDeck();
    return true;
}

// The list is moved out, as listeners may shuffle again before it has been put back.
std::vector<CardProperty*> CardSystem::TakeDeck() {
    std::vector<CardProperty*> cards = std::move(_tempCardListForShuffle);
    cards.assign(deck.begin(), deck.end());
    for (CardProperty* card : cards) CardPile::Remove(*card);
    return cards;
}

void CardSystem::ShuffleCards(bool isInit, bool isCheckDeck) {
    HOT_PATCH(CardSystem, ShuffleCards, isInit, isCheckDeck);
    std::vector<CardProperty*> cards = TakeDeck();
    for (std::size_t i = 0; i < cards.size(); ++i) {
        // Swaps in a random card from those not yet placed: with 4 cards, i = 1 chooses among
        // places 1 to 3.
        std::swap(cards[i], cards[i + SafeMath::RandomIndex(cards.size() - i)]);
    }
    std::int32_t animationsLeft = isInit ? 0 : Peers().screen->ShuffleCardMax();
    for (CardProperty* card : cards) {
        // A listener to an earlier card's event may have recycled this one while it waited outside
        // the deck, so it must not go back in.
        if (card->isRecycled) continue;
        card->cardSource = CardViewState::InGrave;
        card->state = CardViewState::InDeck;
        deck.AddLast(*card);
        if (animationsLeft-- > 0) PostCardView(CardViewAction::SysShuffle, *card);
        if (isCheckDeck) AnnounceCard(Events::CardInDeck_AnyWay, *card);
    }
    _tempCardListForShuffle = std::move(cards);
    if (!isInit) Peers().events->Broadcast(Events::CardShuffle);
}

void CardSystem::ResortDeckCards() {
    HOT_PATCH(CardSystem, ResortDeckCards);
    std::vector<CardProperty*> cards = TakeDeck();
    // The highest weight goes on top and equal weights keep their order: 1, 3, 3, 2 becomes 3, 3,
    // 2, 1. TopDeckCard and the rank changes later in the file also treat the first card as the
    // top.
    std::ranges::stable_sort(cards, std::ranges::greater(), &CardProperty::resortWeight);
    for (CardProperty* card : cards) {
        card->cardSource = card->state = CardViewState::InDeck;
        deck.AddLast(*card);
    }
    _tempCardListForShuffle = std::move(cards);
}

void CardSystem::InitCards() {
    HOT_PATCH(CardSystem, InitCards);
    for (CardProperty* card : hand) deck.AddLast(*card);
    for (CardProperty* card : graveyard) deck.AddLast(*card);
    ShuffleCards();
}

void CardSystem::TopDeckCard(std::int32_t cardId, std::int32_t appearEffectID) {
    HOT_PATCH(CardSystem, TopDeckCard, cardId, appearEffectID);
    CardProperty* found =
        *std::ranges::find(deck, cardId, [](const CardProperty* card) { return card->card()->ca().id; });
    // A card that is already on top is left as it is and does not get the appearEffectID either.
    if (found == nullptr || found == deck.first()) return;
    found->appearEffectID = appearEffectID;
    deck.AddFirst(*found);
}

// Rebinds the deck's instances from the top down, one for each usable entry; a skipped entry uses
// up no instance. With 2 cards and 3 usable entries, the first two are rebound and the third gets
// a new instance at the bottom. Cards beyond the list keep what they had.
void CardSystem::ChangeDeckCardRank(const RecordList<OrderChangeCardRankFVO>& list) {
    HOT_PATCH(CardSystem, ChangeDeckCardRank, list);
    CardFactory& factory = *Peers().cardFactory;
    CardProperty* next = deck.first();
    for (const OrderChangeCardRankFVO& entry : list) {
        Unit* owner = Peers().units->GetSpecifiedUnit(entry.unitID.id);
        if (owner == nullptr || entry.skillID.id < 1) continue;
        Card& card = factory.ProduceCard(entry.skillID.id, owner);
        CardProperty* instance = next;
        if (instance != nullptr) {
            next = instance->next();
            instance->SetCard(card);
            instance->originalSkillID = entry.skillID.id;
        } else {
            instance = &factory.ProduceCardProperty(&card);
            instance->GetCardUniqueId();
            instance->state = CardViewState::InDeck;
            deck.AddLast(*instance);
        }
        instance->SetCardLv(entry.skillLv);
    }
}

// Goes through the list backwards and moves each match to the top, so the first entry ends up
// first. Searching from the bottom lets repeated ids take different copies: for the list A, B, A,
// the deck A, C, B, A becomes A, B, A, C. Entries without a match are skipped.
void CardSystem::ChangeDeckCardRank(const RecordList<OrderChangeDeckCardFVO>& list) {
    HOT_PATCH(CardSystem, ChangeDeckCardRank, list);
    for (std::size_t i = list.size(); i-- > 0;) {
        CardProperty* card = deck.last();
        while (card != nullptr && card->card()->ca().id != list[i].card.id) card = card->pre();
        if (card != nullptr) deck.AddFirst(*card);
    }
}

}  // namespace rail::battle
