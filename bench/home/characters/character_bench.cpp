/*
 * Measures path searches on a tiled floor and whole frames with a walking crowd. SearchFloor
 * places its pieces and picks its trips with a fixed seed, so JumpPointSearch and PlainAStar get
 * the same floors and trips for the same arguments, and their times can be compared.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "bench/allocations.h"
#include "home/characters/find_path.h"
#include "tests/home/characters/character_game.h"
#include "tests/home/characters/plain_search.h"

namespace rail::home {
namespace {

// A floor with pieces of 3 x 2, and pairs of free tiles on it. The arguments are its size and the number of pieces.
struct SearchFloor {
    explicit SearchFloor(const benchmark::State& state)
        : map(nullptr, MapType::floor, static_cast<int>(state.range(0)), static_cast<int>(state.range(1))) {
        std::mt19937 random(1);
        const auto anyTile = [&] { return &map.Tiles()[random() % map.Tiles().size()]; };
        for (int i = 0; i < state.range(2); ++i) {
            const TileVO* corner = anyTile();
            // Covers 3 x 2 tiles from the corner: k = 4 gives the tile at x + 1, y + 1. Tiles
            // beyond the edge come back as null and are skipped, so a piece at the border is cut
            // off.
            for (int k = 0; k < 6; ++k) {
                if (const TileVO* tile = map.GetTileVO(corner->x + k % 3, corner->y + k / 3))
                    map.SetBlocked(*tile, true);
            }
        }
        // Pairs with a blocked end are drawn again. This needs at least one free tile, or the loop
        // wouldn't end.
        while (trips.size() < 256) {
            const std::pair trip{anyTile(), anyTile()};
            if (!map.IsBlocked(*trip.first) && !map.IsBlocked(*trip.second)) trips.push_back(trip);
        }
    }

    HomeMapVO map;
    // These point into the map's tiles, so they are valid only as long as the map is.
    std::vector<std::pair<TileVO*, TileVO*>> trips;
};

void RoomsAndHalls(benchmark::internal::Benchmark* run) {
    // The third case, for example, is an open floor without pieces, while 25 pieces block up to
    // 150 of the 720 tiles in the second.
    run->Args({20, 6, 4})->Args({60, 12, 25})->Args({256, 256, 0})->Args({256, 256, 20});
}

void JumpPointSearch(benchmark::State& state) {
    SearchFloor floor(state);
    TilePath path;
    // Walks all trips once before the count is taken, so the growth of reused buffers isn't
    // counted as a cost of a warm search.
    for (const auto& [start, target] : floor.trips) FindPath::GetPath(nullptr, floor.map, *start, *target, 0, path);
    const std::int64_t allocationsWhenWarm = allocationCount;
    for (std::size_t i = 0; auto _ : state) {
        const auto [start, target] = floor.trips[i++ % floor.trips.size()];
        benchmark::DoNotOptimize(FindPath::GetPath(nullptr, floor.map, *start, *target, 0, path));
    }
    const auto allocations = static_cast<double>(allocationCount - allocationsWhenWarm);
    // This is the total of the whole run, not a number per search.
    state.counters["allocations"] = allocations;
}
BENCHMARK(JumpPointSearch)->Apply(RoomsAndHalls);

void PlainAStar(benchmark::State& state) {
    SearchFloor floor(state);
    PlainSearch search;
    for (std::size_t i = 0; auto _ : state) {
        const auto [start, target] = floor.trips[i++ % floor.trips.size()];
        benchmark::DoNotOptimize(search.Cost(floor.map, {start->x, start->y}, {target->x, target->y}));
    }
}
BENCHMARK(PlainAStar)->Apply(RoomsAndHalls);

// What the first search after a change of furniture costs.
void JumpPointSearchAfterAnEdit(benchmark::State& state) {
    SearchFloor floor(state);
    TilePath path;
    const auto [start, target] = floor.trips.front();
    for (auto _ : state) {
        // The start tile is free already, so the floor stays the same and each round has the same
        // search to solve.
        floor.map.SetBlocked(*start, false);
        benchmark::DoNotOptimize(FindPath::GetPath(nullptr, floor.map, *start, *target, 0, path));
    }
}
BENCHMARK(JumpPointSearchAfterAnEdit)->Args({60, 12, 25});

// A whole frame. All are in view and keep walking, and their trees wait.
void FrameWithCharacters(benchmark::State& state) {
    CharacterGame game;
    game.Put(sample::table, {4, 1});
    std::vector<HomeCharacter*> crowd;
    for (int i = 0; i < state.range(0); ++i) crowd.push_back(&game.Add(game.walker, {i % 3, i % 4}));
    for (auto _ : state) {
        for (HomeCharacter* character : crowd) {
            if (character->stateMachine().IsIn(enCharacterStates::move)) continue;
            // Mirrors the column, so a character in column 2 walks to 9 and, once there, back to
            // 2. Those still on the move were skipped above and keep their path.
            character->movePart().MovePos(&game.tile(11 - character->curTile()->x, character->curTile()->y));
        }
        game.app.Frame();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(FrameWithCharacters)->Arg(100)->Arg(1000);

}  // namespace
}  // namespace rail::home
