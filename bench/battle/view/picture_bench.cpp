// A picture of 1920 x 1080 of the sample battle. Wanted: less than 15 ms.

#include <benchmark/benchmark.h>

#include "engine/render/painter.h"
#include "tests/battle/view/touched_battle.h"

namespace rail::battle {
namespace {

void PaintSampleBattle(benchmark::State& state) {
    TouchedBattle game;
    game.Enter();
    game.RunUntil([&] { return game.IsFighting() && game.IsHandAtRest(); });
    for (auto _ : state) benchmark::DoNotOptimize(engine::Painter::Get().PaintScreen());
}
BENCHMARK(PaintSampleBattle)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::battle
