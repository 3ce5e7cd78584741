#pragma once

// How card buffs choose cards. Whatever a buff does to one card may set off buffs that move or destroy the others, so
// choices are kept as weak references.

#include <algorithm>
#include <cstdint>
#include <vector>

#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/card_system.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/safe_math.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

class BuffBase;

using CardPicks = std::vector<ProductUse<CardProperty>>;

// More than any reasonable record asks for. A count may come from an attribute, and a walk over a pile may keep
// refilling that pile; neither may hang the battle.
inline constexpr std::int32_t mostCardsPerBuff = 999;
std::int32_t LimitCardCount(const BuffBase& buff, std::int32_t count);  // reports one that is above the limit

inline bool HasTags(const CardProperty& card, const RecordList<CardTagFVO>& tags, Enum_Buff::CheckTagType type) {
    return CompareTool::CardTagCompare(*card.card(), tags, type);
}

// A record's cost condition.
struct CostTest {
    // "Max" and "Min" become a test for the highest or lowest cost among `cards`.
    CostTest Among(const CardPicks& cards) const;
    bool Passes(CardProperty& card) const;  // never for "Odd" and "Even", nor for "Max" and "Min" before `Among`

    Enum_Buff::Condition condition;
    std::int64_t cost_SN;
};

template <class Predicate>
CardPicks PickCards(CardProperty* from, Predicate isWanted) {
    CardPicks picks;
    for (CardProperty* card = from; card != nullptr; card = card->next()) {
        if (isWanted(*card)) picks.emplace_back(card);
    }
    return picks;
}

inline CardPicks AllCardsOf(const CardPile& pile) { return {pile.begin(), pile.end()}; }

inline bool IsAmong(const CardPicks& picks, const CardProperty& card) {
    return std::ranges::find(picks, &card, &ProductUse<CardProperty>::Get) != picks.end();
}

// Moves up to `count` cards to the end of `to`, with one draw from the battle stream for each.
void MoveAtRandom(CardPicks& from, std::int32_t count, CardPicks& to);

// Skips the cards that have been recycled meanwhile.
template <class Action>
void ForEachCard(const CardPicks& picks, Action action) {
    for (const ProductUse<CardProperty>& pick : picks) {
        if (CardProperty* card = pick.Get()) action(*card);
    }
}

template <class Action>
void ForEachStillIn(const CardPile& pile, const CardPicks& picks, Action action) {
    ForEachCard(picks, [&](CardProperty& card) {
        if (card.pile() == &pile) action(card);
    });
}

// Walks the pile as it changes, until `visit` returns false.
template <class Visit>
void WalkPile(const CardPile& pile, Visit visit) {
    std::int32_t left = mostCardsPerBuff;
    for (CardProperty* card : pile) {
        if (!visit(*card) || --left == 0) return;
    }
}

// The piles that a record's three flags include; the others are null.
struct IncludedPiles {
    template <class Record>
    IncludedPiles(const Record& ca, const CardSystem& cards)
        : deck(ca.isIncludeDeck ? &cards.deck : nullptr),
          hand(ca.isIncludeHand ? &cards.hand : nullptr),
          graveyard(ca.isIncludeGrave ? &cards.graveyard : nullptr) {}

    const CardPile* deck;
    const CardPile* hand;
    const CardPile* graveyard;
};

// The hand card at a position from 0, or from -1 at the end. Null outside the hand.
CardProperty* FindHandCard(const CardSystem& cards, std::int32_t handIndex);

inline void Banish(CardProperty& card, bool isTempory) {
    card.card()->Banished(card.state == Enum_Cards::CardViewState::InHand, isTempory);
}

}  // namespace rail::battle
