/*
 * Measures work in a crowded coach: dragging a piece, searching for a free place, one step of the
 * app, and taking a picture. FurnishedHome sets up the same room for each of them, opened and in
 * design mode, before the timing starts.
 */
#include <benchmark/benchmark.h>

#include "tests/home/home_game.h"

namespace rail::home {
namespace {

constexpr int fullSizeCoach = 81200003;

// A coach of 48 x 12 x 8 cells with 72 tables, which leave only its left quarter free.
class FurnishedHome : public HomeGame {
public:
    FurnishedHome()
        : HomeGame({.coaches = Row(fullSizeCoach, "车厢属性",
                                   Columns("defaultFloor=81300001 defaultWallPaper=81300002") +
                                       List("bayInfos", {"offsetX=99"}))}) {
        BuildRooms({fullSizeCoach});
        // Fills columns of six: table 0 stands at 12, 0, table 6 at 15, 0, and table 71 at 45, 10.
        for (int i = 0; i < 72; ++i) Put(sample::table, {12 + i / 6 * 3, i % 6 * 2}, std::to_string(i));
        home().cameraModes.OpenHome(0);
        home().editor.DesignMode();
        app.Frames(40);
    }
};

// What each frame of a drag does: one move and a refresh of both grids.
void DragFurnitureOneCell(benchmark::State& state) {
    const FurnishedHome game;
    HomeFurniture& piece = game.Put(sample::crate, {2, 2});
    game.home().drag.SetMoveFurniture(&piece);
    float x = 0;
    // x flips between 1 and 0, so each call really moves the piece by a cell instead of setting it
    // where it already is.
    for (auto _ : state) game.home().drag.SetFurniturePosOffset(piece, {x = 1 - x, 0, 0});
}
BENCHMARK(DragFurnitureOneCell)->Unit(benchmark::kMicrosecond);

void FindPlaceAcrossAFullRoom(benchmark::State& state) {
    const FurnishedHome game;
    const HomeFurniture& piece = game.Put(sample::table, {99, 99});
    for (auto _ : state) {
        // Set anew in each round, so each search starts from the same cell among the tables, far
        // from the free cells left of column 12.
        std::int32_t x = 44, y = 5;
        benchmark::DoNotOptimize(game.room().GetFurniturePlacePos(piece, x, y));
    }
}
BENCHMARK(FindPlaceAcrossAFullRoom)->Unit(benchmark::kMicrosecond);

void StepAFurnishedRoom(benchmark::State& state) {
    FurnishedHome game;
    for (auto _ : state) game.app.Step();
}
BENCHMARK(StepAFurnishedRoom)->Unit(benchmark::kMicrosecond);

void PhotographAFurnishedRoom(benchmark::State& state) {
    const FurnishedHome game;
    for (auto _ : state)
        benchmark::DoNotOptimize(game.home().pictures.GetThumbnailByRoomIdx(0, 800, 600, 24, 4, 200, 150));
}
BENCHMARK(PhotographAFurnishedRoom)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::home
