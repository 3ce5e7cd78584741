// Buffs that change the numbers and tags of single cards.

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/buffs/cards/new_cards.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_kinds.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/formula.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "data/framework/product_rows.h"
#include "records/card_buff_change_num_ca.h"
#include "records/card_buff_charge_ca.h"
#include "records/card_buff_lock_cost_ca.h"
#include "records/card_buff_set_cost_ca.h"
#include "records/card_buff_set_start_action_ca.h"
#include "records/card_buff_set_tag_ca.h"
#include "records/card_charge_ca.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

// Read by `CardProperty::GetCostSN` and `Card::Use`.
class CardBuffLockCost : public LastingBuff<CardBuffLockCostCA, SpecialEffect::LockCardCost> {};
// Has no code of its own; what marks it is the ActionStartBuff special effect it is declared with.
class CardBuffSetStartAction : public LastingBuff<CardBuffSetStartActionCA, SpecialEffect::ActionStartBuff> {};

// On a character: more or fewer copies of its cards, when the deck is built.
class CardBuffChangeNum : public LastingBuff<CardBuffChangeNumCA, SpecialEffect::ExchangeCardNum> {
    // Turns the three parameters into whole card counts, one for each skill of the character. The
    // base runs first, and ParamOr gets both a skill tag and the record's own number for each
    // offset.
    void CountSkillParam() override {
        HOT_PATCH(CardBuffChangeNum, CountSkillParam);
        BuffSustain::CountSkillParam();
        skill1NumOffset = SafeMath::SafeNumberToInt(ParamOr(ca().numSkillTag1, ca().numSkill_SN1));
        skill2NumOffset = SafeMath::SafeNumberToInt(ParamOr(ca().numSkillTag2, ca().numSkill_SN2));
        skill3NumOffset = SafeMath::SafeNumberToInt(ParamOr(ca().numSkillTag3, ca().numSkill_SN3));
    }
};

// Moves a charge card along its chain.
class CardBuffCharge : public InstantBuff<CardBuffChargeCA> {
    // Works out how many links OnStart may follow. Until this has run, _chargeTime is 0 and a
    // start moves the card nowhere; a negative result has the same effect, as the loop there is
    // never entered.
    void CountSkillParam() override {
        HOT_PATCH(CardBuffCharge, CountSkillParam);
        const std::int32_t times = SafeMath::SafeNumberToInt(
            Formula::GetValueSNBySource(ca().source, ca().customDataTag, ca().rateFactorSN, snapshot()));
        _chargeTime = std::min(times, mostCardsPerBuff);  // a chain may be a ring
    }

    // Follows the chain through the records first and changes the card once at the end, so three
    // steps are a single ChangeCard to the third skill. A carrier without a chargeable card is
    // left alone, and no event is sent for it.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffCharge, OnStart, target);
        CardProperty* instance = FindCarrierCard(&target);
        const CardCharge* card = instance == nullptr ? nullptr : instance->card()->AsCharge();
        if (card == nullptr || !card->IsChargeable()) return branch::all;

        const CardChargeCA* link = &card->ca();
        std::int32_t reachedSkillId = -1;
        std::int32_t steps = 0;
        // With _chargeTime 3 and a chain A, B, C where C has no charge record, the walk reaches B,
        // then C, and stops on the null link with steps at 2 and C's skill in reachedSkillId.
        for (; steps < _chargeTime && link != nullptr && link->chargeSkillId.id > 0; ++steps) {
            const SkillActiveCA* skill = FindCardSkill(*this, link->chargeSkillId.id);
            // Leaves before the step is counted, so steps and reachedSkillId still describe the
            // last link that was found.
            if (skill == nullptr) break;
            reachedSkillId = skill->id;
            link = FindCA<CardChargeCA>(*Peers().cardFactory, skill->cardID.id);
        }
        // Goes out before the change, and with 0 steps too. isRecycled is read only after it, so
        // an instance that has been recycled by then is not changed.
        Peers().events->Broadcast(Events::CardCharge, instance, steps);
        if (steps > 0 && !instance->isRecycled) instance->ChangeCard(reachedSkillId, *card->owner);
        return branch::all;
    }

    std::int32_t _chargeTime = 0;
};

// Shifts the card's cost by an amount, or brings it to a fixed value.
class CardBuffSetCost : public InstantBuff<CardBuffSetCostCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffSetCost, OnStart, target);
        BuffBase::OnStart(target);
        CardProperty* card = FindCarrierCard(&target);
        if (card == nullptr) return branch::all;
        // AddCostSN takes a difference, so a fixed cost is turned into one. With a cost_SN worth 2
        // on a card that costs 3, the fixed form adds -1 and the other form adds 2.
        card->AddCostSN(ca().cost_SN - (ca().isFixCost ? card->GetCostSN(false, false) : 0), ca().isTempCost);
        return branch::all;
    }
};

// What the start did to the card, kept so that the end undoes just that.
struct TagChange {
    // Stays false if the start found no card or the buff had already ended, and then the end
    // touches no tags.
    bool isMade = false;
    ProductUse<Card> strippedCard;  // a card that has taken its place since has lost nothing
    // The card's own tags, not the record's list, so it gets back only what it had.
    CardTags strippedTags;
};

// Gives the card tags, or takes those of the same ids away, while it lasts.
class CardBuffSetTag : public WithState<TagChange, LastingBuff<CardBuffSetTagCA>> {
    // Either adds the record's tags or notes the matching ones and removes them. Both ways leave
    // in state what OnEnd needs.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardBuffSetTag, OnStart, target);
        BuffSustain::OnStart(target);
        Card* card = CarriersCard();
        // The buff may be over once the base start returns. Tags changed after that would have no
        // later end to restore them.
        if (card == nullptr || IsEnd()) return branch::all;
        state.isMade = true;
        if (ca().isAdd) {
            card->AddTags(ca().tagList);
            return branch::all;
        }
        state.strippedCard = card;
        // The matches are collected before anything is removed, so the list isn't altered while it
        // is walked. For a card with tags 1, 2 and 3 and a record with 2 and 4, only 2 is noted,
        // and only 2 comes back.
        for (const CardTag& tag : card->TagList()) {
            if (CompareTool::HasTag(ca().tagList, tag.tagId.id)) state.strippedTags.push_back(tag);
        }
        card->RemoveTags(state.strippedTags);
        return branch::all;
    }

    void OnEnd() override {
        HOT_PATCH(CardBuffSetTag, OnEnd);
        // The exchange clears the flag, so a second call changes no tags. After an add,
        // strippedCard is still empty and the restoring line below doesn't apply.
        if (Card* card = std::exchange(state.isMade, false) ? CarriersCard() : nullptr) {
            if (ca().isAdd) card->RemoveTags(ca().tagList);
            if (card == state.strippedCard.Get()) card->AddTags(state.strippedTags);
        }
        BuffSustain::OnEnd();
    }

    // Looked up anew on each call, because the instance can be given another card while the buff
    // lasts.
    Card* CarriersCard() const {
        const CardProperty* instance = FindCarrierCard(target());
        return instance == nullptr ? nullptr : instance->card();
    }
};

// A new buff class of this file has to join this list, as nothing else here hands it to the
// registry.
void DescribeCardValueBuffs(ClassRegistry& classes) {
    AddProducts<CardBuffLockCost, CardBuffSetStartAction, CardBuffChangeNum, CardBuffCharge, CardBuffSetCost,
                CardBuffSetTag>(classes);
}

}  // namespace rail::battle
