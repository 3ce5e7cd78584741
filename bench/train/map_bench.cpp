#include <benchmark/benchmark.h>

#include "base/text/format.h"
#include "engine/platform/screen.h"
#include "engine/render/painter.h"
#include "tests/train/map_game.h"

namespace rail::train {
namespace {

// By the side of the map in cells, which should make no difference.
void ChunkCheck(benchmark::State& state) {
    MapGame game;
    const auto side = static_cast<std::int32_t>(state.range(0));
    for (std::int32_t cell = 0; cell < side * side; ++cell) game.AddChunk({cell / side - 2, cell % side - 2});
    game.Show("TrainMap");
    game.Run("Game.GameSetting.Instance:SetFarValue(4, false)");
    game.chunks().ThinkBurst();
    game.Settle();
    SliceSceneManager& chunks = game.chunks();
    for (auto _ : state) chunks.ThinkBurst();
}
BENCHMARK(ChunkCheck)->Arg(5)->Arg(80);

// Whole frames of the sample game at 60 a second, with streaming, culling, road sections and route events.
void AnHourOnTheMap(benchmark::State& state) {
    constexpr int seconds = 3600;
    MapGame game;
    game.Show("TrainMap");
    game.BeginShuttle(20);
    for (auto _ : state) game.app.Frames(seconds * 60);
    if (!game.faults.empty() || game.Run("return tostring(train.RemainDistance < 40000)") != "true") {
        state.SkipWithError("the train got stuck");
    }
    state.counters["x real time"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(AnHourOnTheMap)->Iterations(1)->Unit(benchmark::kMillisecond);

// A picture of 1920 x 1080 of the train under steam, by the segment of its route: beside the station, and in the marsh,
// where it rains. Wanted: less than 15 ms.
void PaintTheMap(benchmark::State& state) {
    MapGame game;
    game.Show("TrainMap");
    game.Run(Format(R"(
        train:TravelOver()
        train:InitBasicEnv(PlayerData.coaches, PlayerData.ram, Line.Route(), {0}, 1750)
        train:InitAllSkin()
        train:Drive(Line.cruise))",
                    state.range(0)));
    game.Settle();
    game.app.Frames(240);
    // Only now, since each section of the road applies the player's settings.
    engine::Screen::Get().SetResolution(1920, 1080, engine::FullScreenMode::FullScreenWindow);
    game.app.Frames(1);
    for (auto _ : state) benchmark::DoNotOptimize(engine::Painter::Get().PaintScreen());
}
BENCHMARK(PaintTheMap)->Unit(benchmark::kMillisecond)->ArgName("segment")->Arg(0)->Arg(1);

}  // namespace
}  // namespace rail::train
