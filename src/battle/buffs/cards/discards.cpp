// Buffs that discard cards from the hand or the deck. Most record how many, for later buffs of their action. A card
// that refuses to be discarded counts all the same.

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/buffs/control/judges.h"
#include "battle/buffs/control/value_records.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_discard_btn_extra_ca.h"
#include "records/buff_discard_card_by_index_ca.h"
#include "records/buff_discard_deck_by_index_ca.h"
#include "records/buff_discard_deck_card_by_tag_ca.h"
#include "records/buff_discard_hand_by_least_cost_ca.h"
#include "records/buff_discard_target_card_ca.h"
#include "records/card_buff_reserve_card_by_cost_ca.h"
#include "records/card_ca.h"

namespace rail::battle {

// What the recording discards share.
class DiscardingBuff : public BuffRecordDataBase {
protected:
    // Finds the carrier's team and hands its cards to `Discard`, which each subclass supplies.
    // Without a team nothing is discarded or recorded, and the result is the same `branch::all`.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_KINDS(DiscardingBuff, OnStart, target);
        BuffBase::OnStart(target);
        if (TeamData* team = FindCarrierTeam(target)) Discard(team->cardSystem());
        return branch::all;
    }

    // Runs after `BuffBase::OnStart`, so the override can use the snapshot and the carrier. An
    // override that returns early records nothing at all, which is not the same as recording 0.
    virtual void Discard(CardSystem& cards) = 0;

    void RecordCount(std::size_t count) { RecordData(SafeMath::IntToSafeNumber(static_cast<std::int32_t>(count))); }

    // The carrier gets `targetBuff` while the card is still in the hand and is the snapshot's target card.
    void AnnounceDiscard(CardProperty& card, const FactoryOrder& targetBuff) const {
        // This has to come before `Apply`, because `targetBuff` looks for the card in the
        // snapshot. A property without a card leaves the earlier target card in place.
        if (card.card() != nullptr) snapshot().SetTargetCard(card.card());
        Apply(targetBuff, target());
    }

    void DiscardFromHand(CardProperty& card, bool isToGraveyard, const FactoryOrder& cardBuff) const {
        // Callers may apply a buff to the carrier just before this, so the card's state is read
        // again here. A recycled card is skipped, and no card buff is produced for it.
        if (card.isRecycled) return;
        // An id below 1 means that the record names no card buff. The buff has to exist before the
        // discard, because `Discard` receives it as an argument.
        BuffBase* buff = cardBuff.id < 1 ? nullptr : Peers().buffFactory->Produce(cardBuff.id, Origin(), target());
        card.card()->Discard({.isToGraveyard = isToGraveyard, .isSkill = isSkill}, buff);
        // A started buff is left alone. One that never started has no further use, so it is given
        // back here.
        if (buff != nullptr && !buff->isStart()) buff->Recycle();  // the card has refused
    }

    void DiscardFromDeck(const CardSystem& cards, const CardPicks& picks, const FactoryOrder& targetBuff) const {
        ForEachStillIn(cards.deck, picks, [&](CardProperty& card) {
            // Read before `DeckToGrave`, while the card is still in the deck. The answer decides
            // after the buff whether the card is recycled.
            const bool isUsedUp = card.card()->isDestroyAfterUse();  // then it reaches no pile
            card.card()->DeckToGrave(true);
            Apply(targetBuff, target());
            // Comes last, so that `targetBuff` runs before the card is given back.
            if (isUsedUp) card.Recycle();
        });
    }
};

// Random hand cards.
class BuffDiscardCard : public ProductOf<BuffDiscardCardCA, DiscardingBuff> {
protected:
    void CountSkillParam() override {
        HOT_PATCH(BuffDiscardCard, CountSkillParam);
        _cardNum = WholeParamOr(ca().cardNumTag, ca().cardNum);
    }

    void Discard(CardSystem& cards) override {
        HOT_PATCH(BuffDiscardCard, Discard, cards);
        CardPicks hand = AllCardsOf(cards.hand);
        // With 4 cards in hand, a count of 4 or 5 takes them all in hand order and draws nothing
        // at random. `std::ssize` is signed, so a negative count is not mistaken for a huge one.
        if (_cardNum >= std::ssize(hand)) return DiscardPicks(hand);
        CardPicks picks;
        MoveAtRandom(hand, _cardNum, picks);
        DiscardPicks(picks);
    }

    // Goes card by card: first the carrier's buff, then the discard. The buff for one card can
    // affect later picks, so each pick is resolved only when its turn comes. A pick that no longer
    // resolves still gives the carrier its buff and still counts: with three picks, one of them
    // gone, `buffId` is applied three times and 3 is recorded.
    void DiscardPicks(const CardPicks& picks) {
        for (const ProductUse<CardProperty>& pick : picks) {
            if (CardProperty* card = pick.Get()) {
                AnnounceDiscard(*card, ca().buffId);
                DiscardFromHand(*card, ca().isToGraveyard, ca().discardBuff);
            } else {
                Apply(ca().buffId, target());
            }
        }
        RecordCount(picks.size());
    }

private:
    // Used only by the random `Discard` of this class. `BuffDiscardCardByTag` reads `cardNum` from
    // its record, so the value computed from the tag has no effect there.
    std::int32_t _cardNum = 0;
};

class BuffDiscardCardByIndex : public ProductOf<BuffDiscardCardByIndexCA, BuffDiscardCard> {
    // Past a card of the caster the search only goes on towards the end of the hand. So from 0 it jumps to the last
    // card, and from a negative index it finds none. Replays rely on that.
    void Discard(CardSystem& cards) override {
        HOT_PATCH(BuffDiscardCardByIndex, Discard, cards);
        std::int32_t wanted = ca().handIndex;
        // An index that names no hand card ends the buff without a record.
        if (FindHandCard(cards, wanted) == nullptr) return;
        for (CardProperty* card : cards.hand) {
            if (!CompareTool::CardHandIndexCompare(card->handIndexLogical, cards.GetHandCardNum(), wanted)) continue;
            // The first card that fits ends the search, so at most one card goes and the recorded
            // count is 1. If the loop runs out, nothing is recorded.
            if (!ca().isExcludeSelf || card->card()->owner != owner()) return DiscardPicks({card});
            // If the caster owns the card at 1, `wanted` becomes 2, which a later card of this
            // same loop can still match. From -1 it becomes -2, a place the loop has already
            // passed.
            wanted += wanted > 0 ? 1 : -1;
        }
    }
};

class BuffDiscardCardByTag : public ProductOf<BuffDiscardCardByTagCA, BuffDiscardCard> {
protected:
    void Discard(CardSystem& cards) override {
        HOT_PATCH(BuffDiscardCardByTag, Discard, cards);
        // Also guards `Choose`, which compares the number of picks with `cardNum` for equality: a
        // negative count would never be reached, and every match would be taken.
        if (ca().cardNum < 1 || cards.hand.count() == 0) return;
        const CardPicks picks = Choose(cards.hand);
        if (!TakesAllOf(cards.hand)) return DiscardPicks(picks);
        // When the whole hand goes, the order differs from `DiscardPicks`: all cards are discarded
        // first, and only then does the carrier get its buffs, one per pick. For 3 cards that is
        // three discards followed by three buffs, instead of buff and discard in turn. This path
        // doesn't set the snapshot's target card either.
        ForEachCard(picks, [this](CardProperty& card) { DiscardFromHand(card, ca().isToGraveyard, ca().discardBuff); });
        for (std::size_t left = picks.size(); left > 0; --left) Apply(ca().buffId, target());
        RecordCount(picks.size());
    }

    // The first matches, and then perhaps random others.
    CardPicks Choose(const CardPile& pile) {
        if (TakesAllOf(pile)) return AllCardsOf(pile);
        CardPicks picks, others;
        for (CardProperty* card : pile) {
            // Stops as soon as enough cards match. If `picks` stays short, the loop has seen the
            // whole pile, so `others` then holds every card that failed the tests.
            if (std::ssize(picks) == ca().cardNum) break;
            (HasTags(*card, ca().tagList, ca().tagType) && CheckCost(*card) ? picks : others).emplace_back(card);
        }
        // Fills only the gap: with `cardNum` 3 and one match, two random others join it. When the
        // matches suffice, the number asked for is 0.
        if (ca().isDiscardOther) MoveAtRandom(others, ca().cardNum - static_cast<std::int32_t>(picks.size()), picks);
        return picks;
    }

private:
    // Needs `isDiscardOther`. Without it, tags and cost still decide, even when `cardNum` exceeds
    // the pile.
    bool TakesAllOf(const CardPile& pile) const { return ca().isDiscardOther && ca().cardNum >= pile.count(); }

    bool CheckCost(CardProperty& property) {
        // `JudgeType::All` accepts any cost. Otherwise the cost the card shows at this moment is
        // compared, not the one in its record.
        HOT_PATCH(BuffDiscardCardByTag, CheckCost, property);
        return ca().judgeType == Enum_Buff::JudgeType::All ||
               Compares(property.ShownCostSN(), ca().judgeType, ca().cost_SN);
    }
};

class BuffDiscardDeckCardByTag : public ProductOf<BuffDiscardDeckCardByTagCA, BuffDiscardCardByTag> {
    void Discard(CardSystem& cards) override {
        HOT_PATCH(BuffDiscardDeckCardByTag, Discard, cards);
        if (ca().cardNum < 1 || cards.deck.count() == 0) return;
        // The choice follows the same rules as for the hand, but here there is no special order
        // for taking a whole pile.
        const CardPicks picks = Choose(cards.deck);
        DiscardFromDeck(cards, picks, ca().buffId);
        RecordCount(picks.size());
    }
};

// A run of deck cards: downwards from position 1, 2 …, or upwards from -1, -2 …. It records 1, not their number.
class BuffDiscardDeckByIndex : public ProductOf<BuffDiscardDeckByIndexCA, DiscardingBuff> {
    void Discard(CardSystem& cards) override {
        HOT_PATCH(BuffDiscardDeckByIndex, Discard, cards);
        const bool isFromTop = ca().deckIndex > 0;
        // Turns the position into a place counted from 0. Position 2 gives place 1; in a deck of
        // 10 cards, -1 gives place 9 and -2 gives place 8.
        CardProperty* next = cards.deck.At(ca().deckIndex + (isFromTop ? -1 : cards.deck.count()));
        CardPicks picks;
        // The run is collected before the first discard, because the walk follows the links
        // between the cards and discarding changes the deck. With index 2 and `cardNum` 3 it takes
        // places 1, 2 and 3, or fewer if the deck ends.
        for (; next != nullptr && std::ssize(picks) < ca().cardNum; next = isFromTop ? next->next() : next->pre()) {
            picks.emplace_back(next);
        }
        for (const ProductUse<CardProperty>& pick : picks) {
            // One pick per call keeps the order of the run, which goes from the bottom upwards for
            // a negative index. The record follows each card, after that card's `targetBuff`.
            DiscardFromDeck(cards, {pick}, ca().buffId);
            RecordCount(1);
        }
    }
};

// A count below 1 takes every card of the lowest cost.
class BuffDiscardHandByLeastCost : public ProductOf<BuffDiscardHandByLeastCostCA, DiscardingBuff> {
    void CountSkillParam() override {
        HOT_PATCH(BuffDiscardHandByLeastCost, CountSkillParam);
        _count = LimitCardCount(*this, WholeParamOr(ca().countType, ca().count));
    }

    void Discard(CardSystem& cards) override {
        HOT_PATCH(BuffDiscardHandByLeastCost, Discard, cards);
        // The field outlives the call, so each start has to count from 0 again.
        _realDiscardCount = 0;
        // With costs 1, 1, 2, 3 and `_count` 3, the first round discards both cards of cost 1.
        // Only `isEnough` allows a second round, where 2 is the lowest cost and one card completes
        // the count. With `_count` below 1 there is exactly one round.
        do {
            DiscardLowCost(cards.hand);
        } while (ca().isEnough && _realDiscardCount < _count && cards.hand.count() > 0);
        RecordData(SafeMath::IntToSafeNumber(_realDiscardCount));
    }

    void DiscardLowCost(const CardPile& hand) {
        // Set once before the walk, so that discarding the cheapest cards doesn't make the next
        // cost the lowest in the same round.
        const CostTest lowest = CostTest{Enum_Buff::Condition::Min, 0}.Among(AllCardsOf(hand));
        WalkPile(hand, [&](CardProperty& card) {
            if (!lowest.Passes(card)) return true;
            AnnounceDiscard(card, ca().targetBuff);
            DiscardFromHand(card, true, ca().cardBuff);
            // Returning false ends the walk. For `_count` 2 the second discard does so. The
            // counter is at least 1 after the increment, so a `_count` of 0 or less never equals
            // it and the walk covers the whole hand.
            return ++_realDiscardCount != _count;
        });
    }

    std::int32_t _count = 0;
    // Counts attempts. A card that refuses, or that `targetBuff` has recycled beforehand, is
    // included.
    std::int32_t _realDiscardCount = 0;
};

class BuffDiscardTargetCard : public InstantBuff<BuffDiscardTargetCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffDiscardTargetCard, OnStart, target);
        BuffBase::OnStart(target);
        // In a later step the snapshot has only the action's copy of the card.
        const Card* aimed = snapshot().targetCard();
        const CardProperty* copy = aimed == nullptr ? nullptr : aimed->cardProperty;
        if (copy == nullptr || copy->teamData() == nullptr) return branch::all;
        // The unique id leads from the copy to the card the team really holds. The team is that of
        // the copy, not that of the carrier. If the id is no longer found, nothing happens.
        if (const CardProperty* held =
                copy->teamData()->cardSystem().GetCardPropertyByCardUniqueId(copy->cardUniqueId)) {
            held->card()->Discard({.isSkill = isSkill});
        }
        return branch::all;
    }
};

// Keeps one random hand card that passes the cost test and is not black, and discards the rest.
class CardBuffReserveCardByCost : public InstantBuff<CardBuffReserveCardByCostCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffReserveCardByCost, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;

        const CardPile& hand = team->cardSystem().hand;
        // Only keepable cards enter the comparison. If a black card costs 0 and the others 1 and
        // 2, the minimum is 1; otherwise no candidate could match it.
        const CostTest test = CostTest{ca().condition, ca().cost_SN}.Among(PickCards(hand.first(), IsKeepable));
        CardPicks candidates, discards;
        // Black cards and cards that fail the test go straight to `discards`, so they are
        // discarded before the surplus candidates.
        for (CardProperty* card : hand)
            (IsKeepable(*card) && test.Passes(*card) ? candidates : discards).emplace_back(card);
        const std::size_t kept = SafeMath::RandomIndex(candidates.size());  // one draw, also without candidates
        for (std::size_t i = 0; i < candidates.size(); ++i) {
            // With three candidates and `kept` 1, candidates 0 and 2 are added.
            if (i != kept) discards.push_back(candidates[i]);
        }
        for (const ProductUse<CardProperty>& pick : discards) {
            if (const CardProperty* card = pick.Get())
                card->card()->Discard({.isToGraveyard = ca().isToGrave, .isSkill = isSkill});
            // Applied to the carrier once for each pick, after its discard, and also when the pick
            // no longer resolves.
            Apply(ca().buffId, &target);
        }
        return branch::all;
    }

    static bool IsKeepable(const CardProperty& card) { return card.card()->ca().color != Enum_Cards::Color::Black; }
};

// On a team: what else the discard button does when it refills the hand.
class BuffDiscardBtnExtra : public LastingBuff<BuffDiscardBtnExtraCA, SpecialEffect::DiscardBtnExtra> {
    bool Excute(std::int32_t time) override {
        HOT_PATCH(BuffDiscardBtnExtra, Excute, time);
        // `time` serves as the card count when `isDrawCard` is set; otherwise the buff is applied
        // once. A limit of 0 or less applies nothing, but the return value doesn't depend on that.
        for (std::int32_t runs = ca().isDrawCard ? LimitCardCount(*this, time) : 1; runs > 0; --runs) {
            Apply(ca().buffId, owner());
        }
        return ca().isCancelAutoDraw;
    }
};

// A buff class added above needs an entry here too, as nothing else in this file hands it to the
// registry.
void DescribeDiscardBuffs(ClassRegistry& classes) {
    AddProducts<DiscardingBuff, BuffDiscardCard, BuffDiscardCardByIndex, BuffDiscardCardByTag, BuffDiscardDeckCardByTag,
                BuffDiscardDeckByIndex, BuffDiscardHandByLeastCost, BuffDiscardTargetCard, CardBuffReserveCardByCost,
                BuffDiscardBtnExtra>(classes);
}

}  // namespace rail::battle
