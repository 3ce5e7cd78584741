/*
 * Buffs that stay on a carrier and hand out further buffs over time or in answer to a broadcast.
 * BuffLoop and BuffSelfTriggerResetSustain count their own updates, the first to repeat an
 * application and the second to delay one. The two kinds after them do nothing between events: the
 * handlers that they register in OnStart compare the event, or the weather of the moment, with the
 * record and then act.
 */
#include "battle/buffs/control/timers.h"

#include <vector>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/listening.h"
#include "battle/units/unit.h"
#include "battle/weather/weather_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_env_trigger_by_idca.h"
#include "records/buff_loop_ca.h"
#include "records/buff_on_weather_change_ca.h"
#include "records/buff_self_trigger_reset_sustain_ca.h"

namespace rail::battle {

struct BuffLoopState {
    std::int32_t times = 0;   // applications left
    std::int32_t frames = 0;  // since the last one
};

class BuffLoop : public WithState<BuffLoopState, LastingBuff<BuffLoopCA>> {
    void CountSkillParam() override {
        HOT_PATCH_UPPER(BuffLoop, CountSkillParam);
        BuffSustain::CountSkillParam();
        // The parameter has four decimals, so 3'0000 gives 3 applications. With a loopFrame of 30
        // and isFirst set, frames starts at 30, so the first update already applies the buff, and
        // the lifetime is the 2 intervals that remain, 60. Without isFirst the first application
        // waits for 30 updates and the lifetime is 90.
        state.times = static_cast<std::int32_t>(ParamOr(ca().skillParamTag, ca().skillParamSN) / 1'0000);
        state.frames = ca().isFirst ? ca().loopFrame : 0;
        CurrentFrame = lastingFrame = (state.times - (ca().isFirst ? 1 : 0)) * ca().loopFrame;
    }
    void Update() override {
        HOT_PATCH_UPPER(BuffLoop, Update);
        const bool wasOver = IsEnd() || IsAwaitingRecycle();  // the update that ends it still counts
        BuffSustain::Update();
        if (wasOver || state.times < 1 || ++state.frames < ca().loopFrame) return;
        Apply(ca().buffId, target());
        state.frames = 0;
        --state.times;
    }
};

// One timer serves all waiting additions. With a delay of 10 and additions at timer 0 and 4,
// pending is {0, 4}. At 10 the first is served and 4 is taken off everything, which leaves the
// timer at 6 and pending at {0}, so the second is served 4 updates later.
struct DelayLineState {
    std::int32_t timer = 0;             // updates since the oldest pending addition
    std::vector<std::int32_t> pending;  // the timer's value at each addition
};

// Gives the caster a follow-up buff a fixed time after each addition of the watched buff to any unit.
class BuffSelfTriggerResetSustain
    : public Listening<WithState<DelayLineState, LastingBuff<BuffSelfTriggerResetSustainCA>>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSelfTriggerResetSustain, OnStart, target);
        BuffSustain::OnStart(target);
        Listen(Events::ResetSustain, &BuffSelfTriggerResetSustain::TriggerTimeById);
        return branch::all;
    }
    void TriggerTimeById(std::int32_t buffId) {
        if (buffId == ca().targetBuff.id) state.pending.push_back(state.timer);
    }
    void Update() override {
        HOT_PATCH_UPPER(BuffSelfTriggerResetSustain, Update);
        BuffSustain::Update();
        // The timer stands still while nothing is pending. At most one addition is served per
        // update, so two that came at the same time are served on consecutive updates.
        if (IsEnd() || state.pending.empty() || ++state.timer < ca().frame) return;
        if (ca().backtrackBuff.id > 0 && owner() != nullptr) {
            owner()->AddBuff(Peers().buffFactory->Produce(ca().backtrackBuff.id, Origin(), target()));
        }
        state.pending.erase(state.pending.begin());
        // With nothing left pending, the timer is subtracted from itself and is back at 0 for the
        // next addition.
        const std::int32_t oldest = state.pending.empty() ? state.timer : state.pending.front();
        state.timer -= oldest;
        for (std::int32_t& time : state.pending) time -= oldest;
    }
};

// Keeps a buff on a character while one weather is the main weather, from the next change on.
class BuffOnWeatherChange : public Listening<LastingBuff<BuffOnWeatherChangeCA>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffOnWeatherChange, OnStart, target);
        BuffSustain::OnStart(target);
        Listen(Events::WeatherChange, &BuffOnWeatherChange::SetBuff);
        // Runs the same check, so the weather in force at that moment counts even without a
        // change.
        Listen(Events::BattleStatus_FirstBattleStart, &BuffOnWeatherChange::SetBuff);
        return branch::all;
    }
    void SetBuff() {
        HOT_PATCH_UPPER(BuffOnWeatherChange, SetBuff);
        if (targetUnit() == nullptr || targetUnit()->AsPlayer() == nullptr) return;
        if (Peers().weather->GetCurWeatherId() == ca().weatherId.id) {
            Apply(ca().buffId, target());
        } else if (BuffSustain* kept = target()->buffSystem().GetSpecifiedBuff(ca().buffId.id)) {
            // The lookup is by id alone, so a copy that came from another source is dispelled too.
            kept->Dispel(kept->Level);
        }
    }
};

// Applies one buff when the watched env is added and another when it is removed. Neither
// application takes the other buff away.
class BuffEnvTriggerByID : public Listening<LastingBuff<BuffEnvTriggerByIDCA>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffEnvTriggerByID, OnStart, target);
        BuffSustain::OnStart(target);
        Listen(Events::OnEnvTrigger, &BuffEnvTriggerByID::OnEnvTrigger);
        return branch::all;
    }
    void OnEnvTrigger(std::int32_t envID, bool isAddEnv) {
        HOT_PATCH_UPPER(BuffEnvTriggerByID, OnEnvTrigger, envID, isAddEnv);
        if (envID == ca().env.id) Apply(isAddEnv ? ca().addEnvBuff : ca().removeEnvBuff, target());
    }
};

void DescribeBuffTimers(ClassRegistry& classes) {
    AddProducts<BuffLoop, BuffSelfTriggerResetSustain, BuffOnWeatherChange, BuffEnvTriggerByID>(classes);
}

}  // namespace rail::battle
