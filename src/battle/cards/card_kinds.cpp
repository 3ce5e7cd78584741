/*
 * Answers, from each card's own record, what differs between three kinds of card: charge figures,
 * targeting and the choice of action. A random card aims by its first entry whichever action is
 * drawn.
 */
#include "battle/cards/card_kinds.h"

#include "base/text/format.h"
#include "battle/cards/card_targeting.h"
#include "battle/flow/safe_math.h"
#include "records/card_charge_ca.h"
#include "records/card_no_action_ca.h"
#include "records/card_random_action_ca.h"
#include "records/card_random_action_fvo.h"
#include "records/unit_action_ca.h"

namespace rail::battle {

// An id of 0 or less means that there is no next card.
bool CardCharge::IsChargeable() const { return ca().chargeSkillId.id > 0; }
std::int32_t CardCharge::chargeTotal() const { return ca().chargeTotal; }
std::int32_t CardCharge::currentCharge() const { return ca().currentCharge; }

CardTargeting CardNoAction::ReadTargeting() const { return CardTargeting::From(ca()); }

std::int32_t CardRandomAction::ChooseActionId() {
    std::int64_t total_SN = 0;
    for (const CardRandomActionFVO& entry : ca().randomActionList) total_SN += entry.weight_SN;
    const std::int64_t threshold_SN =
        SafeMath::Multiplication(SafeMath::RandomSN(SRandom::RandomType::battle), total_SN);

    std::int64_t sum_SN = 0;
    for (const CardRandomActionFVO& entry : ca().randomActionList) {
        // The running sum picks the entry: with weights 1 and 3 and a draw of one half, the
        // threshold is 2, so the sums 1 and 4 select the second.
        sum_SN += entry.weight_SN;
        if (sum_SN >= threshold_SN) return entry.actionId.id;
    }
    return 0;
}

CardTargeting CardRandomAction::ReadTargeting() const {
    if (ca().randomActionList.empty()) {
        throw ArgumentException(Format("card {0}: randomActionList is empty", ca().DebugName()));
    }
    return CardTargeting::From(CardTargeting::GetActionCA(ca().randomActionList[0].actionId, ca()));
}

}  // namespace rail::battle
