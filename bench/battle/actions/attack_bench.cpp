// One battle step, by what the units are doing.

#include <benchmark/benchmark.h>

#include "core/settings/game_setting.h"
#include "tests/battle/duel.h"

namespace rail::battle {
namespace {

// `range(0)` units with that controller around a foe that outlasts the benchmark.
void StepWith(benchmark::State& state, const std::function<std::int32_t(Duel&)>& makeController) {
    Duel duel;
    GameSetting::Instance().logSwitch_battle = false;
    // The controller is made in the same Duel as the enemy that refers to it, because
    // makeController returns the id that fills the {0}.
    const std::int32_t unit = duel.Enemy("atk_SN=0.0001 actionMoveID=-1 controllerId={0}", makeController(duel));
    for (Attribute hp : {Attribute::HpMax, Attribute::CurrentHp}) {
        duel.foe->property().SetAttributeBase(SafeMath::IntToSafeNumber(1'000'000'000), hp, NumType::Number);
    }
    for (int i = 0; i < state.range(0); ++i) duel.Spawn(unit, 1, 3);
    // Spawning and these first 200 steps stay outside the measured time.
    duel.Step(200);
    // An iteration is one step of the whole battle, so the time covers all the spawned units
    // together and isn't a cost per unit.
    for (auto _ : state) duel.Step();
}

void StepOfIdleUnits(benchmark::State& state) {
    StepWith(state, [](Duel& duel) { return duel.Row("AIController"); });
}
BENCHMARK(StepOfIdleUnits)->Arg(10)->Arg(100);

void StepOfStrikingUnits(benchmark::State& state) {
    StepWith(state, [](Duel& duel) { return duel.AttacksWith(duel.damage); });
}
BENCHMARK(StepOfStrikingUnits)->Arg(10)->Arg(100);

void StepOfShootingUnits(benchmark::State& state) {
    StepWith(state, [](Duel& duel) {
        // The rows are made from the inside out, since each needs the id of the one before:
        // bullet, shot, action, controller.
        const std::int32_t bullet = duel.Row("BulletWithTarget", "speedX_SN=0.02");
        const std::int32_t shot = duel.Row("FrameEventCreateBullet", "bulletId={0} buffId={1}", bullet, duel.damage);
        return duel.Row("AIController", "actionList=[{0}]", duel.Action(shot));
    });
}
BENCHMARK(StepOfShootingUnits)->Arg(10)->Arg(100);

}  // namespace
}  // namespace rail::battle
