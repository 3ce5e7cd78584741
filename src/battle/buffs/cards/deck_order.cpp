// Buffs that reorder a team's deck.

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/compare_tool.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_resort_deck_by_tag_ca.h"
#include "records/buff_shuffle_deck_ca.h"
#include "records/card_buff_top_by_id_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

// The carrier serves only to find the team, and one without a team shuffles nothing.
class BuffShuffleDeck : public InstantBuff<BuffShuffleDeckCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffShuffleDeck, OnStart, target);
        BuffBase::OnStart(target);
        if (TeamData* team = FindCarrierTeam(target)) team->cardSystem().ShuffleCards();
        return branch::all;
    }
};

// "And" brings the cards that have all the tags to the top; "Or" sorts by the first listed tag that a card has.
class BuffResortDeckByTag : public InstantBuff<BuffResortDeckByTagCA> {
    // The weights have to be in place on the whole deck before it is sorted by them.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffResortDeckByTag, OnStart, target);
        BuffBase::OnStart(target);
        if (TeamData* team = FindCarrierTeam(target)) {
            SetCardWeihgt(*team);
            team->cardSystem().ResortDeckCards();
        }
        return branch::all;
    }

    // Writes a weight to every card of the deck, zeros included, so none keeps the one from an
    // earlier resort.
    void SetCardWeihgt(TeamData& teamData) const {
        for (CardProperty* card : teamData.cardSystem().deck) card->resortWeight = WeightOf(*card->card());
    }

    // A higher weight belongs nearer the top. For "Or" with three listed tags, a card with the
    // first gets 3, one that has only the third gets 1, and one with none gets 0.
    std::int32_t WeightOf(const Card& card) const {
        using enum Enum_Buff::CheckTagType;
        if (ca().tagType == And) return CompareTool::CardTagCompare(card, ca().tagList, And) ? 1 : 0;
        // Other tag types give all cards the same weight.
        if (ca().tagType != Or) return 0;
        auto weight = static_cast<std::int32_t>(ca().tagList.size());
        for (const CardTagFVO& tag : ca().tagList) {
            // Stops at the first hit, so further listed tags on the card don't count.
            if (CompareTool::HasTag(card.TagList(), tag.tagId.id)) break;
            --weight;
        }
        return weight;
    }
};

// Passes the record's card id and effect to the deck of the carrier's team; the carrier need not
// be the card that moves.
class CardBuffTopById : public InstantBuff<CardBuffTopByIdCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffTopById, OnStart, target);
        BuffBase::OnStart(target);
        if (TeamData* team = FindCarrierTeam(target))
            team->cardSystem().TopDeckCard(ca().cardId.id, ca().appearEffect.id);
        return branch::all;
    }
};

// Buff classes added to this file must be listed here too.
void DescribeDeckOrderBuffs(ClassRegistry& classes) {
    AddProducts<BuffShuffleDeck, BuffResortDeckByTag, CardBuffTopById>(classes);
}

}  // namespace rail::battle
