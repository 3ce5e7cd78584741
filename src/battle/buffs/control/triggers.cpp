/*
 * The common part of the event triggers, and the kinds that react to the course of the battle or
 * to the cost. On start, BuffTriggerBase calls the kind's AddListener, which binds a handler to an
 * event; the handler tests the reported values if it has to and ends in AddBuff. There the
 * cooldown decides whether the event counts, the snapshot may be refreshed from the owner, and the
 * record's buff goes to the carrier. Update runs the cooldown down.
 */
#include "battle/buffs/control/triggers.h"

#include "base/registry/class_builder.h"
#include "battle/actions/action_data.h"
#include "battle/buffs/control/judges.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_trigger_battle_start_ca.h"
#include "records/buff_trigger_change_cost_ca.h"
#include "records/buff_trigger_change_unit_count_ca.h"
#include "records/buff_trigger_cost_restore_change_ca.h"
#include "records/buff_trigger_cumulative_cost_ca.h"
#include "records/buff_trigger_fight_end_ca.h"
#include "records/buff_trigger_first_adjust_ca.h"
#include "records/buff_trigger_first_battle_start_ca.h"
#include "records/buff_trigger_press_discard_btn_ca.h"
#include "records/buff_triggrt_card_shuffle_ca.h"

namespace rail::battle {

bool TriggerClock::StartCooldown(std::int32_t frames) {
    // A cooldown of 0 never blocks, so such a trigger can fire on every event. One of 3 blocks
    // until three updates have passed.
    if (_cooldown > 0) return false;
    _cooldown = frames;
    return true;
}

void TriggerClock::RefreshSnapshot(Snapshot& snapshot, Unit* source) {
    const std::int32_t frame = LogicalStep();
    // A null source returns before the step is noted, so it doesn't use up the refresh of that
    // step.
    if (source == nullptr || _lastRefreshFrame >= frame) return;
    _lastRefreshFrame = frame;
    snapshot.SetParams(source->property().propertyDic(), true);
    if (ActionData* data = snapshot.actionData())
        data->SetSkillParamSN(source->property().GetSkillParam(Property::generalSkillId));
}

bool TriggerSum::Reaches(std::int64_t amount_SN, const Snapshot& snapshot, const String& targetTag,
                         std::int64_t targetSN) {
    _sum_SN += amount_SN;
    const std::int64_t threshold_SN = targetTag.IsNullOrEmpty() ? targetSN : snapshot.CustomValueSN(targetTag);
    if (_sum_SN < threshold_SN) return false;
    // With a threshold of 3'0000, a sum of 7'0000 is reported once and leaves 1'0000; the second
    // multiple is not reported later. The test keeps a threshold of 0 from dividing by zero.
    if (threshold_SN != 0) _sum_SN %= threshold_SN;
    return true;
}

std::int32_t BuffTriggerBase::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER_KINDS(BuffTriggerBase, OnStart, target);
    BuffSustain::OnStart(target);
    // The kind chooses its event here, which may depend on its record, as in
    // BuffTriggerCumulativeCost.
    AddListener();
    return branch::all;
}

void BuffTriggerBase::Update() {
    HOT_PATCH_UPPER(BuffTriggerBase, Update);
    BuffSustain::Update();
    state.Update();
}

// A trigger whose record names no buff still starts its cooldown, because the id is tested last.
void BuffTriggerBase::AddBuff() {
    HOT_PATCH_UPPER(BuffTriggerBase, AddBuff);
    // The cooldown starts first, so that the buff can't fire this trigger again. There is no carrier when an earlier
    // listener of the same broadcast had the trigger recycled.
    if (target() == nullptr || !state.StartCooldown(ca().cooldownFrame) || ca().buffId.id < 1) return;
    // Comes before Apply, so that the snapshot already holds the owner's present values when the
    // buff is applied.
    if (ca().isRefreshSnapshot) state.RefreshSnapshot(snapshot(), owner());
    Apply(ca().buffId, target());
}

// The course of the battle, for either team

// clang-format off
class BuffTriggerFirstBattleStart  : public EventTrigger<BuffTriggerFirstBattleStartCA, Events::BattleStatus_FirstBattleStart> {};
class BuffTriggerBattleStart       : public EventTrigger<BuffTriggerBattleStartCA,      Events::BattleStatus_BattleStart> {};
class BuffTriggerFightEnd          : public EventTrigger<BuffTriggerFightEndCA,         Events::BattleStatus_BattleEnd> {};
class BuffTriggerFirstAdjust       : public EventTrigger<BuffTriggerFirstAdjustCA,      Events::BattleStatus_FirstAdjust> {};
class BuffTriggerPressDiscardBtn   : public EventTrigger<BuffTriggerPressDiscardBtnCA,  Events::PressDiscardCardBtn> {};
// Uses the record type of the base, having no columns of its own.
class BuffTriggerDiscardCardActive : public EventTrigger<BuffTriggerBaseCA,             Events::OnDiscardCardActive> {};
class BuffTriggrtCardShuffle       : public EventTrigger<BuffTriggrtCardShuffleCA,      Events::CardShuffle> {};
class BuffTriggerChangeUnitCount   : public EventTrigger<BuffTriggerChangeUnitCountCA,  Events::OnChangeUnitCount> {};
// clang-format on

// The cost, of either team

class BuffTriggerChangeCost : public ProductOf<BuffTriggerChangeCostCA, BuffTriggerBase> {
    // Judges each reported value by itself; unlike the cumulative kind below, it keeps no sum.
    void AddListener() override { Listen(Events::AdjustBattleCost, &BuffTriggerChangeCost::AdjustCost); }
    void AdjustCost(std::int64_t cost_SN) {
        HOT_PATCH_UPPER(BuffTriggerChangeCost, AdjustCost, cost_SN);
        if (ComparesOrExceeds(cost_SN, ca().judgeType, ca().cost_SN)) AddBuff();
    }
};

// There are two states in this class. The name state means the TriggerSum here, while the methods
// of BuffTriggerBase still use their own TriggerClock, so the cooldown works as in the other
// kinds. With a targetSN of 3'0000 and no tag, every third report reaches the threshold.
class BuffTriggerCumulativeCost
    : public WithState<TriggerSum, ProductOf<BuffTriggerCumulativeCostCA, BuffTriggerBase>> {
    void AddListener() override {
        Listen(ca().isAdd ? Events::AddBattleCost : Events::ReduceBattleCost, &BuffTriggerCumulativeCost::CheckVal);
    }
    // A report counts as one point, however many the change was.
    void CheckVal(std::int64_t cost_SN) {
        HOT_PATCH_UPPER(BuffTriggerCumulativeCost, CheckVal, cost_SN);
        // The sum drops to its remainder even when AddBuff then ignores the event because of the
        // cooldown.
        if (state.Reaches(1'0000, snapshot(), ca().targetTag, ca().targetSN)) AddBuff();
    }
};

// Always compares team 1's rate, whichever team's has changed.
class BuffTriggerCostRestoreChange : public ProductOf<BuffTriggerCostRestoreChangeCA, BuffTriggerBase> {
    void AddListener() override { Listen(Events::OnCostRestoreChange, &BuffTriggerCostRestoreChange::Check); }
    void Check() {
        HOT_PATCH_UPPER(BuffTriggerCostRestoreChange, Check);
        TeamData* team = FindHomeTeam();
        if (team == nullptr) return;
        const std::int64_t rate_SN = team->property().GetValueSN(Attribute::CostRestore);
        const std::int64_t reference_SN = ca().compareWithTeamData ? team->GetTeamRoleCostRestore() : ca().fixNum;
        // All fires on every report without comparing the rates, though the team must still exist.
        if (ca().condition == Enum_Buff::JudgeType::All || Compares(rate_SN, ca().condition, reference_SN)) AddBuff();
    }
};

void DescribeTriggers(ClassRegistry& classes) {
    // The base is abstract, so it is added by itself with its method and not through AddProducts.
    classes.Add<BuffTriggerBase, BuffSustain>("BuffTriggerBase").Method("AddBuff", &BuffTriggerBase::AddBuff);
    AddProducts<BuffTriggerFirstBattleStart, BuffTriggerBattleStart, BuffTriggerFightEnd, BuffTriggerFirstAdjust,
                BuffTriggerPressDiscardBtn, BuffTriggerDiscardCardActive, BuffTriggrtCardShuffle,
                BuffTriggerChangeUnitCount, BuffTriggerChangeCost, BuffTriggerCumulativeCost,
                BuffTriggerCostRestoreChange>(classes);
}

}  // namespace rail::battle
