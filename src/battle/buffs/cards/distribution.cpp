// Instant buffs that pick cards of a team and give each of them a buff.

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/card_buff_add_buff_by_cost_ca.h"
#include "records/card_buff_add_buff_by_index_ca.h"
#include "records/card_buff_add_buff_by_random_ca.h"
#include "records/card_buff_add_buff_by_tag_ca.h"
#include "records/card_buff_add_buff_to_location_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// The new buff finds the card in its snapshot, and doesn't count as a skill's.
void GiveAsTargetCard(const BuffBase& giver, const FactoryOrder& buff, CardProperty& card) {
    // The snapshot is the giver's own, so every call replaces the target card, and after several
    // calls the last card stays there.
    giver.snapshot().SetTargetCard(card.card());
    BuffOrigin origin = giver.Origin();
    // `origin` is a copy, so clearing its fields leaves the giver's own origin as it was.
    origin.positionSN = {};
    origin.isSkill = false;
    Peers().buffFactory->Apply(buff.id, origin, &card);
}

}  // namespace

// Collects the matching cards of the chosen places and then draws from that list at random, one
// card per buff given.
class CardBuffAddBuffByTag : public InstantBuff<CardBuffAddBuffByTagCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffAddBuffByTag, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;

        Collect(team->cardSystem());
        // Counts draws, not different cards. With `cardNum` 3 and a single match, a repeatable
        // buff can reach that card three times, while otherwise the list is empty after the first
        // draw. `mostCardsPerBuff` caps the number whatever the record says.
        for (std::int32_t left = std::min(ca().cardNum, mostCardsPerBuff); left > 0 && !_resultList.empty(); --left) {
            const auto drawn =
                _resultList.begin() + static_cast<std::ptrdiff_t>(SafeMath::RandomIndex(_resultList.size()));
            if (CardProperty* card = drawn->Get()) GiveAsTargetCard(*this, ca().buffId, *card);
            // The card is tested again because the buff it has just received may have changed its
            // tags or removed it. A repeatable card stays in the list only while it still
            // qualifies.
            if (!ca().isRepeatable || !IsCandidate(drawn->Get())) _resultList.erase(drawn);
        }
        return branch::all;
    }

    void Collect(const CardSystem& cards) {
        using enum Enum_Cards::CardPositionType;
        // `AllCard` stands for all four places below.
        const auto includes = [this](Enum_Cards::CardPositionType place) {
            return ca().from == place || ca().from == AllCard;
        };
        _resultList.clear();
        // The order of these four steps decides which card a drawn index names. Another order
        // would give other cards for the same random numbers.
        if (includes(Deck)) _resultList.insert(_resultList.end(), cards.deck.begin(), cards.deck.end());
        if (includes(Hand)) _resultList.insert(_resultList.end(), cards.hand.begin(), cards.hand.end());
        if (includes(Grave)) _resultList.insert(_resultList.end(), cards.graveyard.begin(), cards.graveyard.end());
        if (includes(LeaderCard)) _resultList.emplace_back(cards.leaderCard);
        // Also drops null entries, such as a leader card that doesn't exist, so the draws start
        // from real cards.
        std::erase_if(_resultList, [this](const ProductUse<CardProperty>& card) { return !IsCandidate(card.Get()); });
    }

    bool IsCandidate(const CardProperty* card) {
        // The null test has to stay first, since the other two dereference the card. It is needed
        // after a buff too, when the drawn card may be gone.
        return card != nullptr && HasTags(*card, ca().tagList, ca().tagType) && CompareTargetType(*card->card()->owner);
    }

    bool CompareTargetType(Unit& unit) {
        HOT_PATCH(CardBuffAddBuffByTag, CompareTargetType, unit);
        using enum Enum_Buff::TargetType;
        if (targetUnit() == nullptr) return true;
        // Self here means the target unit, not the caster. Units are compared by the id of their
        // record, so two units made from the same record count as the same.
        const bool isSelf = unit.ca().id == targetUnit()->ca().id;
        if (ca().targetType == Self) return isSelf;
        // Any type other than `Self` and `ExceptSelf` accepts every owner, just as a missing
        // target unit does.
        return ca().targetType != ExceptSelf || !isSelf;
    }

    CardPicks _resultList;  // only its memory is kept between uses
};

class CardBuffAddBuffByIndex : public InstantBuff<CardBuffAddBuffByIndexCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffAddBuffByIndex, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        // A missing team and an index without a card both end as null, and then no buff is given.
        if (CardProperty* card = team == nullptr ? nullptr : FindHandCard(team->cardSystem(), ca().handIndex)) {
            GiveAsTargetCard(*this, ca().buffId, *card);
        }
        return branch::all;
    }
};

// Distinct random hand cards, which get the buff in hand order.
class CardBuffAddBuffByRandom : public InstantBuff<CardBuffAddBuffByRandomCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffAddBuffByRandom, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr || ca().count < 1) return branch::all;
        const CardPile& hand = team->cardSystem().hand;
        // Works on a copy of the hand, because the buffs given below may change the hand itself.
        _chosen.assign(hand.begin(), hand.end());
        // A count that covers the whole hand skips the draws, and the copy is already in hand
        // order.
        if (ca().count < hand.count()) Choose(static_cast<std::size_t>(ca().count));
        ForEachCard(_chosen, [this](CardProperty& card) { GiveAsTargetCard(*this, ca().buffId, card); });
        return branch::all;
    }

    // Draws the chosen cards or the others, whichever are fewer, by swapping them to the end.
    void Choose(std::size_t count) {
        // With 5 cards and a count of 2 there are 3 others, so two swaps put the chosen cards at
        // the end. With a count of 4 there is 1 other, and a single swap puts the card to be
        // dropped there.
        const std::size_t others = _chosen.size() - count;
        for (std::size_t open = _chosen.size(); open > std::max(count, others); --open) {
            // The index is drawn from the first `open` places only, so a card already moved to the
            // end can't be drawn again.
            std::swap(_chosen[SafeMath::RandomIndex(open)], _chosen[open - 1]);
        }
        // If the chosen cards lie at the end, the others in front are erased and `resize` changes
        // nothing. Otherwise `resize` cuts off the dropped cards at the end.
        if (others >= count) _chosen.erase(_chosen.begin(), _chosen.begin() + static_cast<std::ptrdiff_t>(others));
        _chosen.resize(count);
        // The swaps have mixed the list, so the hand order is restored by index. `Get()` is used
        // here without a null test, so this has to stay ahead of the first buff.
        std::ranges::sort(_chosen, {},
                          [](const ProductUse<CardProperty>& card) { return card.Get()->handIndexLogical; });
    }

    CardPicks _chosen;  // only its memory is kept between uses
};

class CardBuffAddBuffByCost : public InstantBuff<CardBuffAddBuffByCostCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffAddBuffByCost, OnStart, target);
        BuffBase::OnStart(target);
        TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;
        // A source that names no pile falls back to the hand.
        const CardPile* named = team->cardSystem().FindPile(ca().source);
        const CardPile& pile = named == nullptr ? team->cardSystem().hand : *named;
        // Fixed before the walk, so a buff that changes a card's cost doesn't move the minimum or
        // maximum for the cards after it.
        const CostTest test = CostTest{ca().condition, ca().cost_SN}.Among(AllCardsOf(pile));
        WalkPile(pile, [&](CardProperty& card) {
            if (!test.Passes(card)) return true;
            // Unlike `GiveAsTargetCard`, this leaves the snapshot's target card alone.
            Apply(ca().buffId, &card);
            // With `isOnlyOne` the walk ends at the first card of the pile that passes; no random
            // draw is involved.
            return !ca().isOnlyOne;
        });
        return branch::all;
    }
};

// Every card of the caster in the included piles.
class CardBuffAddBuffToLocation : public InstantBuff<CardBuffAddBuffToLocationCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffAddBuffToLocation, OnStart, target);
        BuffBase::OnStart(target);
        // The piles are those of the caster's team, which need not be the carrier's. Without a
        // caster nothing happens.
        const TeamData* team = owner() == nullptr ? nullptr : FindCarrierTeam(*owner());
        if (team == nullptr || ca().buff.id < 1) return branch::all;
        const IncludedPiles piles(ca(), team->cardSystem());
        for (const CardPile* pile : {piles.deck, piles.hand, piles.graveyard}) {
            // A null entry is a pile that the record doesn't include.
            if (pile == nullptr) continue;
            WalkPile(*pile, [&](CardProperty& card) {
                // The owner is tested before `Produce`, so no buff is made for a card that won't
                // get it.
                if (card.card()->owner == owner())
                    card.AddBuff(Peers().buffFactory->Produce(ca().buff.id, Origin(), &target));
                return true;
            });
        }
        return branch::all;
    }
};

// Each class of this file that the registry should know has to be listed here.
void DescribeDistributionBuffs(ClassRegistry& classes) {
    AddProducts<CardBuffAddBuffByTag, CardBuffAddBuffByIndex, CardBuffAddBuffByRandom, CardBuffAddBuffByCost,
                CardBuffAddBuffToLocation>(classes);
}

}  // namespace rail::battle
