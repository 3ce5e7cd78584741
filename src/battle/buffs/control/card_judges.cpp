// The judges of cards and costs. "The card" is the snapshot's target card; without one they answer no.

#include <algorithm>

#include "battle/buffs/control/card_count.h"
#include "battle/buffs/control/judges.h"
#include "battle/cards/card_kinds.h"
#include "battle/cards/card_property.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "data/framework/product_rows.h"
#include "records/buff_judge_card_charge_total_ca.h"
#include "records/buff_judge_card_color_ca.h"
#include "records/buff_judge_card_cost_ca.h"
#include "records/buff_judge_card_current_charge_ca.h"
#include "records/buff_judge_card_is_owner_ca.h"
#include "records/buff_judge_card_num_by_tag_ca.h"
#include "records/buff_judge_card_num_ca.h"
#include "records/buff_judge_card_source_ca.h"
#include "records/buff_judge_card_source_fvo.h"
#include "records/buff_judge_card_tag_ca.h"
#include "records/buff_judge_cost_ca.h"
#include "records/buff_judge_cost_restore_ca.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

namespace {

const CardCharge* JudgedChargeCard(const BuffBase& judge) {
    Card* card = judge.snapshot().targetCard();
    return card == nullptr ? nullptr : card->AsCharge();
}

bool Holds(const BuffJudgeCardTagCA& ca, BuffBase& judge, BuffCarrier&) {
    const Card* card = judge.snapshot().targetCard();
    return card != nullptr && CompareTool::CardTagCompare(*card, ca.judgeTagList, ca.judgeType);
}

bool Holds(const BuffJudgeCardIsOwnerCA&, BuffBase& judge, BuffCarrier& target) {
    const Card* card = judge.snapshot().targetCard();
    return card != nullptr && card->owner != nullptr && card->owner == target.AsUnit();
}

bool Holds(const BuffJudgeCardColorCA& ca, BuffBase& judge, BuffCarrier& target) {
    const Card* card = judge.snapshot().targetCard();
    const Card* own = target.AsCard() == nullptr ? nullptr : target.AsCard()->card();
    return card != nullptr && own != nullptr && (own->ca().color == card->ca().color) == ca.isSameColor;
}

bool Holds(const BuffJudgeCardCostCA& ca, BuffBase& judge, BuffCarrier&) {
    const Card* card = judge.snapshot().targetCard();
    if (card == nullptr) return false;
    const bool isCurrent = ca.isUseCardCurrentCost && card->cardProperty != nullptr;
    const std::int64_t cost_SN = isCurrent ? card->cardProperty->ShownCostSN() : card->ca().cost_SN;
    const std::int64_t limit_SN = ca.isUseCardOriginCostAsTarget ? card->ca().cost_SN : ca.target_Cost_SN;
    switch (ca.condition) {
        using enum Enum_Buff::Condition;
        case Greater: return cost_SN > limit_SN;
        case Less: return cost_SN < limit_SN;
        case Equal: return cost_SN == limit_SN;
        case Odd: return SafeMath::SafeNumberToInt(cost_SN) % 2 == 1;
        case Even: return SafeMath::SafeNumberToInt(cost_SN) % 2 == 0;
        default: return true;
    }
}

bool Holds(const BuffJudgeCardCurrentChargeCA& ca, BuffBase& judge, BuffCarrier&) {
    const CardCharge* card = JudgedChargeCard(judge);
    return card != nullptr && Compares(card->currentCharge(), ca.compareType, ca.currentCharge);
}

bool Holds(const BuffJudgeCardChargeTotalCA& ca, BuffBase& judge, BuffCarrier&) {
    const CardCharge* card = JudgedChargeCard(judge);
    return card != nullptr && Compares(card->chargeTotal(), ca.compareType, ca.chargeTotal);
}

bool Holds(const BuffJudgeCardSourceCA& ca, BuffBase& judge, BuffCarrier&) {
    const Card* card = judge.snapshot().targetCard();
    if (card == nullptr || card->cardProperty == nullptr) return false;
    return std::any_of(ca.cardSourceList.begin(), ca.cardSourceList.end(),
                       [&](const auto& item) { return item.cardSource == card->cardProperty->cardSource; });
}

bool Holds(const BuffJudgeCardNumCA& ca, BuffBase&, BuffCarrier& target) {
    const TeamData* team = Peers().control->GetTeamData(target.GetTeamNO());
    return team != nullptr && Compares(CountCardNumByTag(ca, team->cardSystem()), ca.judgeType, ca.cardNum);
}

bool Holds(const BuffJudgeCardNumByTagCA& ca, BuffBase&, BuffCarrier& target) {
    const TeamData* team = Peers().control->GetTeamData(target.GetTeamNO());
    return team != nullptr && ComparesOrExceeds(CountCardNumByTag(ca, team->cardSystem()), ca.judgeType, ca.cardNum);
}

bool Holds(const BuffJudgeCostCA& ca, BuffBase& judge, BuffCarrier& target) {
    return ComparesOrExceeds(Peers().control->GetCurAllCostSN(target.GetTeamNO()), ca.judgeType,
                             judge.ParamOr(ca.skillRateTag, ca.compareValue_SN));
}

// Always about the player's team, whatever the carrier.
bool Holds(const BuffJudgeCostRestoreCA& ca, BuffBase&, BuffCarrier&) {
    const TeamData* team = FindHomeTeam();
    if (team == nullptr) return false;
    const std::int64_t limit_SN = ca.compareWithTeamData ? team->GetTeamRoleCostRestore() : ca.compareValue_SN;
    return ca.judgeType == Enum_Buff::JudgeType::All ||
           Compares(team->property().GetValueSN(Attribute::CostRestore), ca.judgeType, limit_SN);
}

}  // namespace

RAIL_JUDGE(BuffJudgeCardTag);
RAIL_JUDGE(BuffJudgeCardIsOwner);
RAIL_JUDGE(BuffJudgeCardColor);
RAIL_JUDGE(BuffJudgeCardCost);
RAIL_JUDGE(BuffJudgeCardCurrentCharge);
RAIL_JUDGE(BuffJudgeCardChargeTotal);
RAIL_JUDGE(BuffJudgeCardSource);
RAIL_JUDGE(BuffJudgeCardNum);
RAIL_JUDGE(BuffJudgeCardNumByTag);
RAIL_JUDGE(BuffJudgeCost);
RAIL_JUDGE(BuffJudgeCostRestore);

void DescribeCardJudges(ClassRegistry& classes) {
    AddProducts<BuffJudgeCardTag, BuffJudgeCardIsOwner, BuffJudgeCardColor, BuffJudgeCardCost,
                BuffJudgeCardCurrentCharge, BuffJudgeCardChargeTotal, BuffJudgeCardSource, BuffJudgeCardNum,
                BuffJudgeCardNumByTag, BuffJudgeCost, BuffJudgeCostRestore>(classes);
}

}  // namespace rail::battle
