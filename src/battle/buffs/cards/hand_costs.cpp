// Buffs that change what a team's cards cost.

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/compare_tool.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_adjust_hand_card_by_index_ca.h"
#include "records/buff_adjust_hand_cost_by_cost_ca.h"
#include "records/buff_adjust_hand_cost_by_tag_ca.h"
#include "records/buff_restore_skill_cost_ca.h"
#include "records/buff_set_skill_cost_ca.h"
#include "records/buff_set_skill_cost_fvo.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

// These write nothing into the cards: `TeamData::GetAdjustHandCost` asks them whenever a hand card is priced.

class BuffAdjustHandCost : public LastingBuff<BuffAdjustHandCostCA, SpecialEffect::AdjustHandCost> {
    // The plain buff prices every card. The classes derived from it override this test to narrow
    // the choice and inherit the rest.
    bool Compare(CardProperty&) override { return true; }
};

class BuffAdjustHandCardByIndex : public ProductOf<BuffAdjustHandCardByIndexCA, BuffAdjustHandCost> {
    // Tests the card's place against a stretch of the hand given by `handIndexStart` and
    // `handNum`. The current hand size goes into the test, so the same card may match at one
    // pricing and not at the next.
    bool Compare(CardProperty& card) override {
        HOT_PATCH(BuffAdjustHandCardByIndex, Compare, card);
        const TeamData* team = card.teamData();  // whose hand it lies in, though its owner may be an enemy
        // A card without a team lies in no hand and never matches.
        return team != nullptr &&
               CompareTool::CardHandIndexCompare(card.handIndexLogical, team->cardSystem().GetHandCardNum(),
                                                 ca().handIndexStart, ca().handNum);
    }
};

class BuffAdjustHandCostByCost : public ProductOf<BuffAdjustHandCostByCostCA, BuffAdjustHandCost> {
    bool Compare(CardProperty& card) override {
        HOT_PATCH(BuffAdjustHandCostByCost, Compare, card);
        // Taken from the card's record, so cost changes made by buffs do not affect who matches. A
        // card printed at 3 passes Greater with a target of 2 even while another buff makes it
        // cost 1.
        const std::int64_t printed_SN = card.card()->ca().cost_SN;
        switch (ca().condition) {
            using enum Enum_Buff::Condition;
            case Greater: return printed_SN > ca().target_Cost_SN;
            case Less: return printed_SN < ca().target_Cost_SN;
            case Equal: return printed_SN == ca().target_Cost_SN;
            // Any other condition puts no limit on the cost, so every card matches.
            default: return true;
        }
    }
};

class BuffAdjustHandCostByTag : public ProductOf<BuffAdjustHandCostByTagCA, BuffAdjustHandCost> {
    bool Compare(CardProperty& card) override {
        HOT_PATCH(BuffAdjustHandCostByTag, Compare, card);
        // The tags are read at each call, so a card whose tags change may start or stop matching
        // while the buff lasts.
        return CompareTool::CardTagCompare(*card.card(), ca().tagList, ca().tagType);
    }
};

// These two edit the team's offsets by card record, which apply in every pile until they are removed.

class BuffSetSkillCost : public InstantBuff<BuffSetSkillCostCA> {
    // Hands each entry of the record to the carrier's team, and does nothing for a carrier without
    // a team. The offsets outlive this instant buff, and BuffRestoreSkillCost is the counterpart
    // that removes them.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffSetSkillCost, OnStart, target);
        BuffBase::OnStart(target);
        if (TeamData* team = FindCarrierTeam(target)) {
            for (const BuffSetSkillCostFVO& entry : ca().adjustCostList) {
                // The key is the id of a card, not of a skill, so one entry covers all the team's
                // cards with that record, including those made later.
                team->AddAdjustCostDic(entry.cardId.id, entry.cost_SN);
            }
        }
        return branch::all;
    }
};

class BuffRestoreSkillCost : public InstantBuff<BuffRestoreSkillCostCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffRestoreSkillCost, OnStart, target);
        BuffBase::OnStart(target);
        // Only the card id is named, not the buff that set the offset, so this also clears what
        // some other buff has set for that card.
        if (TeamData* team = FindCarrierTeam(target)) team->RemoveAdjustCostDic(ca().cardId.id);
        return branch::all;
    }
};

void DescribeHandCostBuffs(ClassRegistry& classes) {
    AddProducts<BuffAdjustHandCost, BuffAdjustHandCardByIndex, BuffAdjustHandCostByCost, BuffAdjustHandCostByTag,
                BuffSetSkillCost, BuffRestoreSkillCost>(classes);
}

}  // namespace rail::battle
