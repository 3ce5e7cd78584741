#include <benchmark/benchmark.h>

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

}  // namespace
}  // namespace rail::battle
