// A team's cost, the energy that pays for cards.

#include <algorithm>

#include "battle/buffs/buff_roles.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/buff_adjust_hand_cost_ca.h"

namespace rail::battle {

namespace {

constexpr std::int64_t costPoint_SN = SafeMath::safeNumberTime;

}  // namespace

// Gains stop at the maximum unless `canMore` is set; losses stop at zero.
void TeamData::AddCost(std::int64_t costSN, bool canMore, bool isSkill) {
    HOT_PATCH(TeamData, AddCost, costSN, canMore, isSkill);
    const bool isCapped = costSN > 0 && !canMore;
    // A cost above the maximum is kept. With 12 of 10 points, the `min` below would turn a gain of
    // 1 into a loss of 2.
    if (isCapped && _cost_SN > _costMax_SN) return;
    // With 3 points left, a loss of 5 becomes a loss of 3.
    const std::int64_t change_SN = isCapped ? std::min(costSN, _costMax_SN - _cost_SN) : std::max(costSN, -_cost_SN);
    _cost_SN += change_SN;
    (change_SN > 0 ? _flowAddPowerIndexSN : _flowReducePowerIndexSN) += change_SN;

    // Listeners hear of it once the gains, or the losses, add up to a whole point, however many points that is.
    if (_flowAddPowerIndexSN >= costPoint_SN) {
        // The fraction is carried over: gains of 0.4 and 0.7 send one event and leave 0.1.
        _flowAddPowerIndexSN %= costPoint_SN;
        Peers().events->Broadcast(Events::AdjustBattleCost, Cost_SN());
        Peers().events->Broadcast(Events::AddBattleCost, Cost_SN());
    }
    if (_flowReducePowerIndexSN <= -costPoint_SN) {
        // The remainder keeps its sign, so -2.3 leaves -0.3.
        _flowReducePowerIndexSN %= costPoint_SN;
        Peers().events->Broadcast(Events::AdjustBattleCost, Cost_SN());
        Peers().events->Broadcast(Events::ReduceBattleCost, Cost_SN());
    }
}

void TeamData::AddStartCost() {
    HOT_PATCH(TeamData, AddStartCost);
    _startCostLeft = GetIntValue(Enum_Unit::TeamAttritebuteType::StartCost);
    // Frames between two points. At 30 fps, 4 points give 30 / 4 = 7, while 10 points give 3,
    // which is raised to 5.
    _startCostInterval = std::clamp(_startCostLeft > 0 ? Peers().setting->fps / _startCostLeft : 0, 5, 10);
}

void TeamData::UpdateStartCost() {
    // The counter starts at zero, so the first point comes at once and the others an interval
    // apart.
    if (_startCostLeft <= 0 || --_startCostIntervalIndex > 0) return;
    AddCost(costPoint_SN);
    --_startCostLeft;
    _startCostIntervalIndex = _startCostInterval;
}

// Buffs change the attribute. Following it here, and not on the screen, keeps battles without views the same.
void TeamData::SyncCostMax() {
    const std::int64_t attribute_SN = _property.GetValueSN(Enum_Unit::TeamAttritebuteType::MaxCost);
    // Acts on a change alone, so a value from `SetCostMax` lasts until the attribute next moves.
    if (std::exchange(_costMaxAttribute_SN, attribute_SN) != attribute_SN) _costMax_SN = attribute_SN;
}

std::int64_t TeamData::GetCurAllCostSN() const { return SafeMath::Floor(_cost_SN); }

std::int64_t TeamData::GetAdjustCost(std::int32_t key) const {
    const std::int64_t* offset_SN = _adjustCostDic.Find(key);
    return offset_SN == nullptr ? 0 : *offset_SN;
}

// Returns the difference to `curCost`, not a price. With a cost of 5, a buff that fixes it at 2
// and an offset of -1, the result is 2 - 1 - 5 = -4. The last fixing buff wins. A negative
// `curCost` yields the bare offsets.
std::int64_t TeamData::GetAdjustHandCost(CardProperty& iCardProperty, std::int64_t curCost) const {
    std::int64_t sum_SN = 0;
    std::int64_t costBeforeOffsets_SN = curCost;
    for (HandCostRole& buff : _buffSystem->GetSpecialLink<SpecialEffect::AdjustHandCost>().WithEnded()) {
        if (!buff.Compare(iCardProperty)) continue;
        if (buff.ca().isFixCost) {
            costBeforeOffsets_SN = buff.ca().cost_SN;
        } else {
            sum_SN += buff.ca().cost_SN;
        }
    }
    return curCost < 0 ? sum_SN : costBeforeOffsets_SN + sum_SN - curCost;
}

}  // namespace rail::battle
