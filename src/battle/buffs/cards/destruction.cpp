// Buffs that banish cards. One that is destroyed "temporarily" can be printed again, see printing.cpp.

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_destory_card_by_unit_ca.h"
#include "records/buff_destroy_card_by_cost_ca.h"
#include "records/buff_destroy_card_by_tag_ca.h"
#include "records/buff_destroy_card_in_hand_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

// Picks its cards first and destroys them afterwards, because the destruction applies buffs and
// takes cards out of the piles that the selection walks. If too few cards match, the record can
// have the rest drawn at random.
class BuffDestroyCardByTag : public InstantBuff<BuffDestroyCardByTagCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffDestroyCardByTag, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;

        const IncludedPiles piles(ca(), team->cardSystem());
        // One quota for all the piles together. If 5 are wanted and the deck has 3 matches and the
        // graveyard 1, a single card is taken from the hand.
        _missing =
            SafeMath::SafeNumberToInt(SourceValueSN(ca().source, ca().customDataTag, ca().cardNumRate_SN, &target));
        _selection.clear();
        // The order decides which pile pays first. A null pile is one that is not to be searched.
        for (const CardPile* pile : {piles.deck, piles.graveyard, piles.hand}) {
            if (pile != nullptr) SelectFrom(*pile, pile == piles.hand);
        }
        if (_missing > 0 && ca().isRandomMakeUp) MakeUpAtRandom(piles);
        ForEachCard(_selection, [this](CardProperty& card) { DestroyCard(card); });
        return branch::all;
    }

    // Takes matches from the front of the pile until the quota is used up, and lowers _missing for
    // each.
    void SelectFrom(const CardPile& pile, bool isHand) {
        for (CardProperty* card : pile) {
            if (_missing < 1) return;
            if (!HasTags(*card, ca().tagList, ca().tagType) || !CompareTargetType(*card->card()->owner)) continue;
            // In the deck or graveyard the source card is passed over and doesn't count. In the
            // hand it is only marked for later, yet uses up one of the quota, and the hand buff
            // isn't asked for.
            if (!snapshot().IsSourceCard(card)) {
                // The buff condition holds for the hand only; matches in the other piles need no
                // buff.
                if (isHand && !CompareHandBuff(*card)) continue;
                _selection.emplace_back(card);
                --_missing;
            } else if (isHand) {
                // It is still on its way into the hand, and goes when that is over.
                card->card()->isDestroyAfterInHand = true;
                // The later destruction gets the record's choice along, as this buff won't be the
                // one to carry it out.
                card->card()->isTemporyDestroyAfterInHand = ca().isTempory;
                --_missing;
            }
        }
    }

    // Draws from the third generator, so that the battle stream doesn't shift.
    void MakeUpAtRandom(const IncludedPiles& piles) {
        // Any card of the included piles will do here, whatever its tags, owner or hand buff,
        // except the source card and those already selected.
        CardPicks candidates;
        for (const CardPile* pile : {piles.deck, piles.graveyard, piles.hand}) {
            for (CardProperty* card = pile == nullptr ? nullptr : pile->first(); card != nullptr; card = card->next()) {
                if (!snapshot().IsSourceCard(card) && !IsAmong(_selection, *card)) candidates.emplace_back(card);
            }
        }
        // Starts with all candidates spared and draws the victims out of that list. With 5
        // candidates and 2 missing, two draws leave 3 spared, and the other 2 are selected. If
        // there are no more candidates than needed, the list stays empty, so no random number is
        // drawn and all are taken.
        CardPicks spared = std::ssize(candidates) > _missing ? candidates : CardPicks();
        for (; _missing > 0 && !spared.empty(); --_missing) {
            spared.erase(spared.begin() + SRandom::ExtraRange(0, static_cast<std::int32_t>(spared.size())));
        }
        // A second pass over the candidates adds the victims in pile order, not in the order in
        // which they were drawn.
        ForEachCard(candidates, [&](CardProperty& card) {
            if (!IsAmong(spared, card)) _selection.emplace_back(&card);
        });
    }

    // Compares the ids of the unit records, not the units themselves, so two units of one record
    // both count as Self. Without a target unit, only Everyone lets a card pass.
    bool CompareTargetType(Unit& unit) {
        HOT_PATCH(BuffDestroyCardByTag, CompareTargetType, unit);
        using enum Enum_Buff::TargetType;
        if (ca().targetType == Everyone) return true;
        return targetUnit() != nullptr &&
               ca().targetType == (unit.ca().id == targetUnit()->ca().id ? Self : ExceptSelf);
    }

    // An id below 1 sets no condition. A card without a buff system fails any condition that is
    // set.
    bool CompareHandBuff(CardProperty& cardProperty) {
        HOT_PATCH(BuffDestroyCardByTag, CompareHandBuff, cardProperty);
        const BuffSystem* buffs = cardProperty.FindBuffSystem();
        return ca().handBuffId.id < 1 || (buffs != nullptr && buffs->GetSpecifiedBuff(ca().handBuffId.id) != nullptr);
    }

    // Works in a fixed order: the buff for the owner, then the view settings, then the banishing
    // that uses the card up.
    void DestroyCard(CardProperty& instance) const {
        Apply(ca().buffId, instance.card()->owner);
        // Fetched after the buff was applied, because its effects may already have banished this
        // card, and then nothing is left to do.
        Card* card = instance.card();
        if (card == nullptr) return;
        // Zero or less in the record leaves the card's own effect and delays as they are.
        if (ca().effectId.id > 0) card->SetDestroyEffectId(ca().effectId.id);
        if (ca().hideViewDelay > 0) card->temporaryViewHideDelay = ca().hideViewDelay;
        if (ca().destroyViewDelay > 0) card->temporaryViewDestroyDelay = ca().destroyViewDelay;
        Banish(instance, ca().isTempory);
    }

    std::int32_t _missing = 0;  // both are set by each start
    CardPicks _selection;
};

// Each included pile loses `count` cards.
class BuffDestroyCardByCost : public InstantBuff<BuffDestroyCardByCostCA> {
    // Searches the hand first, then the deck and the graveyard. Each pile is handled by itself,
    // with a cost test and a count of its own.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffDestroyCardByCost, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;
        const IncludedPiles piles(ca(), team->cardSystem());
        for (const CardPile* pile : {piles.hand, piles.deck, piles.graveyard}) {
            if (pile != nullptr) DestroyIn(*pile);
        }
        return branch::all;
    }

    // Only a count of exactly 0 ends the walk, so a record's 0 takes every match once the first card was one. Replays
    // rely on that.
    void DestroyIn(const CardPile& pile) const {
        using enum Enum_Buff::Condition;
        // The test is set up from the whole pile before the walk and isn't worked out again as
        // cards leave, so all cards of the pile are held to the same measure.
        CostTest test = CostTest{ca().conditionType, ca().cost_SN}.Among(AllCardsOf(pile));
        // Conditions other than these three are compared as Equal from here on.
        if (test.condition != All && test.condition != Greater && test.condition != Less) test.condition = Equal;
        std::int32_t left = ca().count;
        WalkPile(pile, [&](CardProperty& card) {
            // The source card is neither banished nor counted.
            if (!snapshot().IsSourceCard(&card) && test.Passes(card)) {
                Banish(card, ca().isTempory);
                --left;
            }
            // With a count of 2, the second match brings left to 0 and ends the walk. Under All
            // the walk goes on to the end of the pile whatever the count is.
            return left != 0 || test.condition == All;
        });
    }
};

// Clears the included piles of the cards that belong to one unit. There is no count, and the
// source card is not exempt.
class BuffDestoryCardByUnit : public InstantBuff<BuffDestoryCardByUnitCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffDestoryCardByUnit, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;
        const IncludedPiles piles(ca(), team->cardSystem());
        for (const CardPile* pile : {piles.hand, piles.deck, piles.graveyard}) {
            if (pile == nullptr) continue;
            WalkPile(*pile, [this](CardProperty& card) {
                // Goes by the record id of the owner, so the cards of all units made from that
                // record are banished.
                if (card.card()->owner->ca().id == ca().unitId.id) Banish(card, ca().isTempory);
                // Keeps the walk going, since matches may sit anywhere in the pile.
                return true;
            });
        }
        return branch::all;
    }
};

// Read by `Card::HandleBuffInHandOver`.
class BuffDestroyCardInHand : public LastingBuff<BuffDestroyCardInHandCA, SpecialEffect::DestroyCardInHand> {};

// BuffDestroyCardInHand is listed as well, although its work is done elsewhere; it must be
// registered like the others.
void DescribeDestructionBuffs(ClassRegistry& classes) {
    AddProducts<BuffDestroyCardByTag, BuffDestroyCardByCost, BuffDestoryCardByUnit, BuffDestroyCardInHand>(classes);
}

}  // namespace rail::battle
