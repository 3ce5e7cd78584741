// Buffs that change the cost from which a team pays for its cards. They count in whole points, so the fraction that
// is still charging stays in the pool.

#include <algorithm>

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/events.h"
#include "battle/flow/safe_math.h"
#include "battle/units/snapshot.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_battle_cost_ca.h"
#include "records/buff_use_all_cost_ca.h"

namespace rail::battle {

class BuffBattleCost : public InstantBuff<BuffBattleCostCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffBattleCost, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;

        std::int64_t change_SN = SourceValueSN(ca().costSource, ca().customDataTag, ca().costRate_SN, &target);
        const std::int64_t current_SN = team->GetCurAllCostSN();
        if (ca().isSetCost) change_SN -= current_SN;
        if (change_SN <= 0) {
            change_SN = std::max(change_SN, -current_SN);
        } else if (!ca().bMore) {
            change_SN = std::clamp<std::int64_t>(team->CostMax_SN() - current_SN, 0, change_SN);
        }

        // The statistics and the snapshot get the size of the change, whether it is a gain or a loss.
        const std::int64_t amount_SN = std::max(change_SN, -change_SN);
        if (ca().isRecord) Peers().events->Broadcast(Events::Record_CostUse, SafeMath::SafeNumberToInt(-amount_SN));
        snapshot().AddAttributeBase(amount_SN, Enum_Buff::DamageSource::SpendCost, NumType::Number);
        Peers().control->AddCost(change_SN, ca().bMore, team->GetTeamNO(), true);
        return branch::all;
    }
};

class BuffUseAllCost : public InstantBuff<BuffUseAllCostCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffUseAllCost, OnStart, target);
        BuffBase::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;

        const std::int64_t spent_SN = team->GetCurAllCostSN();
        if (ca().isRecord) Peers().events->Broadcast(Events::Record_CostUse, SafeMath::SafeNumberToInt(spent_SN));
        Peers().control->AddCost(-spent_SN, false, team->GetTeamNO(), false);
        AddSnapshotValueSN(spent_SN, Enum_Buff::DamageSource::SpendCost);
        return branch::all;
    }
};

void DescribeCostPoolBuffs(ClassRegistry& classes) { AddProducts<BuffBattleCost, BuffUseAllCost>(classes); }

}  // namespace rail::battle
