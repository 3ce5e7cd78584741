// Many effects at once. Wanted: a cost in step with their number, and no allocation once the pools are warm.

#include <benchmark/benchmark.h>

#include "bench/allocations.h"
#include "core/settings/game_setting.h"
#include "tests/battle/effect_stage.h"

namespace rail::battle {
namespace {

template <class Step>
void Measure(benchmark::State& state, const Step& step) {
    GameSetting::Instance().logSwitch_battle = false;
    for (int warmUp = 0; warmUp < 300; ++warmUp) step();
    const std::int64_t before = allocationCount;
    for (auto _ : state) step();
    state.counters["allocations"] = {static_cast<double>(allocationCount - before), benchmark::Counter::kAvgIterations};
    state.SetComplexityN(state.range(0));
}

// One step of `range(0)` lasting effects: skeletons that fade and follow a unit, and particles.
void StepOfLastingEffects(benchmark::State& state) {
    EffectStage stage;
    const std::int32_t ids[] = {stage.Slash("isLoop=true isFollowByFootPoint=true isChangeAlpha=true"),
                                stage.Row("粒子特效", "prefabUrl=Fx/Sparks")};
    for (int i = 0; i < state.range(0); ++i) stage.Show(ids[i % 2]);
    Measure(state, [&] { stage.Step(); });
}
BENCHMARK(StepOfLastingEffects)->Arg(50)->Arg(200)->Arg(800)->Complexity();

// The same number of short ones, of which a twentieth start and end in each step.
void StepOfPassingEffects(benchmark::State& state) {
    EffectStage stage;
    const std::int32_t hit = stage.Slash("totalFrame=19 sortOrder=HitEffectLayer");
    Measure(state, [&] {
        for (int i = 0; i < state.range(0) / 20; ++i) stage.Show(hit);
        stage.Step();
    });
}
BENCHMARK(StepOfPassingEffects)->Arg(60)->Arg(200)->Arg(800)->Complexity();

}  // namespace
}  // namespace rail::battle
