#include <benchmark/benchmark.h>

#include "tests/train/journey_game.h"

namespace rail::train {
namespace {

// 20 coaches on the map, with a display train. Every segment has a box, and an event that the scripts wave through.
void BeginLongJourney(JourneyGame& game, std::int64_t segments) {
    game.ShowMap();
    game.Run(Format("segments = {0}", segments));
    game.Run(R"(
        calls = nil
        local route, skins = {}, {}
        for i = 1, segments do route[i] = Seg(300, {events = {At(E.automatic, 40)}, box_events = {At(E.box, 60)}}) end
        for i = 1, 20 do skins[i] = 70500010 end
        on.GetIsAutoPickGoods = function() return true end
        on.Box = function(_, _, index) train:DeleteBoxByIndex(index) end
        on.Event = function() train:LevelEventFinish() train:Drive(40) end
        train:InitBasicEnv(skins, {}, route, 0, 90)
        train:InitBasicDisplayTrainEnv({{skinIds = Skins(10, 12), isSameDirection = true, bornPos = 150,
                                         triggerPos = 1e9, targetSpeed = 40, speedAdd = 12, speedDec = 12}}, 1, false)
        train:ChangeDisplayState(Game.Dravn.DisplayTrainState.Waiting)
        train:InitAllSkin()
        train:Drive(40))");
}

// By the route's length in segments, which should make no difference. The coaches don't move.
void JourneyStep(benchmark::State& state) {
    JourneyGame game;
    BeginLongJourney(game, state.range(0));
    game.Steps(300);
    game.config().trainShakeTime = 1e9;
    game.player().StateCtrl.ChangeState(TrainState::Running, true);
    InternalTrainManager& journey = game.journey();
    for (auto _ : state) journey.InnerUpdate();
}
BENCHMARK(JourneyStep)->Arg(2)->Arg(2000);

// Whole frames at 60 a second.
void JourneyOfAnHour(benchmark::State& state) {
    constexpr int seconds = 3600;
    JourneyGame game;
    BeginLongJourney(game, 300);
    for (auto _ : state) game.app.Frames(seconds * 60);
    if (game.journey().InnerPathIndex() < 200) state.SkipWithError("the train got stuck");
    state.counters["x real time"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(JourneyOfAnHour)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::train
