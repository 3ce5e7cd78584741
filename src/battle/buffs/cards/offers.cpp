// Buffs that let the player pick a card. They only leave a request for the battle screen, which queues the pick as an
// operation of the team.

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/buffs/cards/new_cards.h"
#include "battle/card_ai/card_ai_actions.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/teams/home_team.h"
#include "battle/units/snapshot.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_choose_deck_card_ca.h"
#include "records/buff_found_card_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_card_fvo.h"

namespace rail::battle {

// Offers the cards of its record that have not been picked too often.
class BuffFoundCard : public InstantBuff<BuffFoundCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffFoundCard, OnStart, target);
        BuffBase::OnStart(target);
        BattleControlManager& control = *Peers().control;
        // The offer goes to the home team, whichever team the carrier is on, as it is the player
        // who picks.
        TeamData* team = FindHomeTeam();
        if (team == nullptr) return branch::all;

        CardPile& offer = team->cardSystem().cardFoundList;
        // The old offer and its limits go first, so nothing from an earlier pick mixes with this
        // one, even if no new card turns up.
        offer.Clear();
        control.curCardFountLimit.Clear();
        for (const UnitCardFVO& entry : ca().skillList) {
            const SkillActiveCA* skill = FindCardSkill(*this, entry.skillId.id);
            if (skill == nullptr) continue;
            // With `num` at 2, a card found 0 or 1 times through this buff is offered, and at 2 it
            // is left out. Zero or less means no limit.
            if (entry.num > 0 && control.GetFoundCardNum(skill->cardID.id, ca().id) >= entry.num) continue;
            control.curCardFountLimit.Set(skill->cardID.id, entry.num);
            // The cards go straight into the offer without being dealt, so they take no place in
            // the hand while the player chooses.
            offer.AddLast(NewCard(*skill, snapshot().skillLv(), owner(), *team));
        }
        // With nothing to offer, the panel is not requested, so the player never faces an empty
        // choice.
        if (offer.count() == 0) return branch::all;

        control.isOpenCardFoundPanel = true;
        control.foundCardPanelCardNum = offer.count();
        control.curFoundCardBuffId = ca().id;
        control.isOverHaneCard = ca().isOverHandCard;
        if (control.isUseCardAI() && control.currentCore != nullptr) PutHeaviestFirst(*control.currentCore);
        return branch::all;
    }

    // In automatic battle the screen takes the first card.
    static void PutHeaviestFirst(CardAICore& core) {
        if (core.teamData == nullptr) return;
        CardPile& offer = core.teamData->cardSystem().cardFoundList;
        CardProperty* heaviest = nullptr;
        // Below zero, so that a card with a weight of 0 can still be chosen.
        std::int32_t highest = -1;
        for (CardProperty* card : offer) {
            // A card without AI actions cannot be weighed and is never moved to the front.
            if (card->card()->aiActionList.empty()) continue;
            CardAIActionBase& choice = *card->card()->aiActionList.front().action;
            // The weight starts at 1 for every card, so what an earlier evaluation left behind
            // does not count in the comparison.
            choice.weight = 1;
            core.HandleCommonAdjustWeight(choice);
            // Equal weights keep the earlier card: of 5, 7 and 7 the second is taken.
            if (choice.weight <= highest) continue;
            highest = choice.weight;
            heaviest = card;
        }
        if (heaviest != nullptr) offer.AddFirst(*heaviest);
    }
};

// Offers the top cards of the deck.
class BuffChooseDeckCard : public InstantBuff<BuffChooseDeckCardCA> {
    void CountSkillParam() override {
        HOT_PATCH(BuffChooseDeckCard, CountSkillParam);
        // The skill's parameter named by the tag decides the number, and the record's own number
        // serves when there is none.
        _cardNum = SafeMath::SafeNumberToInt(ParamOr(ca().cardNumTag, SafeMath::IntToSafeNumber(ca().cardNum)));
    }

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffChooseDeckCard, OnStart, target);
        BuffBase::OnStart(target);
        // Only the request and the number are left here. The deck is neither read nor changed, and
        // its size does not limit the number.
        Peers().control->isOpenCardChoosePanel = true;
        Peers().control->chooseCardPanelCardNum = _cardNum;
        return branch::all;
    }

    // Set by CountSkillParam and read by OnStart, so it must be counted before the start;
    // otherwise the panel would be asked for 0 cards.
    std::int32_t _cardNum = 0;
};

void DescribeOfferBuffs(ClassRegistry& classes) { AddProducts<BuffFoundCard, BuffChooseDeckCard>(classes); }

}  // namespace rail::battle
