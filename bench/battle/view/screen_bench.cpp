#include <benchmark/benchmark.h>

#include "battle/view/battle_infos.h"
#include "bench/allocations.h"
#include "records/battle_config_ca.h"
#include "records/battle_info_number_ca.h"
#include "tests/battle/view/touched_battle.h"

namespace rail::battle {
namespace {

// One frame of the engine during the sample battle, with the screen and all other views. Compare it with the steps in
// sample_battle_bench.cpp, which has none.
void SampleBattleFrameWithViews(benchmark::State& state) {
    TouchedBattle game;
    const auto start = [&] {
        game.Enter();
        Peers().control->SetCardAIActive(true);
    };
    start();
    for (auto _ : state) {
        game.app.Frames(1);
        if (!SampleBattle::IsOver()) continue;
        state.PauseTiming();
        start();
        state.ResumeTiming();
    }
}
BENCHMARK(SampleBattleFrameWithViews)->Unit(benchmark::kMicrosecond)->Iterations(20'000);

// The screen's own step, with a full hand at rest.
void BattleScreenStep(benchmark::State& state) {
    TouchedBattle game;
    game.Enter();
    game.RunUntil([&] { return game.IsFighting() && game.IsHandAtRest(); });
    for (auto _ : state) game.screen().Update();
}
BENCHMARK(BattleScreenStep);

// One frame with `range(0)` floating numbers, which come and go at an even pace. The battle is paused, so the run with
// none is the rest of the frame. Wanted: a cost in step with their number, and no allocation once the pools are warm.
void FrameOfFloatingNumbers(benchmark::State& state) {
    TouchedBattle game;
    game.Enter();
    game.RunUntil([&] { return game.IsFighting() && game.IsHandAtRest(); });
    Peers().control->Pause(true);
    const FactoryOrder& style = Peers().config->battleInfoEnemyNAId;
    const double perFrame = static_cast<double>(state.range(0)) / (style.GetCA<BattleInfoNumberCA>()->duration * 60);
    double due = 0;
    std::int64_t count = 0;
    const auto frame = [&] {
        for (due += perFrame; due >= 1; --due) {
            FloatingInfo& number = *Peers().infos->CreateNumber(style.id);
            number.SetNumber(100 + ++count * 37 % 900);
            number.SetPositionSN(count % 10 * 10000, 0, 0);
        }
        game.app.Frames(1);
    };
    for (int warmUp = 0; warmUp < 1000; ++warmUp) frame();
    const std::int64_t before = allocationCount;
    for (auto _ : state) frame();
    state.counters["allocations"] = {static_cast<double>(allocationCount - before), benchmark::Counter::kAvgIterations};
}
BENCHMARK(FrameOfFloatingNumbers)->Unit(benchmark::kMicrosecond)->Arg(0)->Arg(100)->Arg(400)->Iterations(3000);

}  // namespace
}  // namespace rail::battle
