/*
 * Tests the path search in two ways: against small maps with known paths, and against a plain
 * search on random maps. The table fixes the exact turning points, while the random test compares
 * costs, because equally short paths may differ. WalkedCost links the two searches by walking a
 * path tile by tile and adding up its steps.
 */
#include "home/characters/find_path.h"

#include <gtest/gtest.h>

#include <random>

#include "base/text/format.h"
#include "tests/damage.h"
#include "tests/home/characters/plain_search.h"

namespace rail::home {
namespace {

// "none" means that there is no path, while an empty text is a found path without steps, as when
// start and target are the same.
std::string PathText(HomeMapVO& map, Cell start, Cell target, int level = 0) {
    TilePath path;
    if (!FindPath::GetPath(nullptr, map, *map.GetTileVO(start.x, start.y), *map.GetTileVO(target.x, target.y), level,
                           path))
        return "none";
    std::string text;
    for (const TileVO* tile : path) text += Format("({0},{1})", tile->x, tile->y);
    return text;
}

TEST(PathSearch, GivesTheTurningPointsAndAlwaysPicksTheSameAmongEqualWays) {
    struct Case {
        Cell size, start, target;
        std::vector<Cell> blocked;
        const char* path;
    };
    // The start isn't listed: from (0,0) to (4,2) two diagonal steps reach (2,2) and two straight
    // ones the target. A diagonal may pass one blocked corner but not squeeze between two, so with
    // (2,1) and (1,2) blocked the way leads around through (0,2) and (1,3).
    const Case cases[] = {
        {{5, 5}, {0, 0}, {4, 4}, {}, "(4,4)"},
        {{5, 5}, {0, 0}, {4, 2}, {}, "(2,2)(4,2)"},
        {{5, 5}, {1, 1}, {1, 1}, {}, ""},
        {{6, 5}, {0, 2}, {5, 2}, {{2, 2}, {3, 2}}, "(1,1)(3,1)(4,2)(5,2)"},
        {{4, 4}, {0, 0}, {3, 3}, {{2, 1}, {1, 2}}, "(0,2)(1,3)(3,3)"},
        {{4, 4}, {0, 0}, {3, 3}, {{1, 0}, {0, 1}}, "(1,1)(3,3)"},  // only the first step squeezes through
        {{3, 3}, {0, 0}, {2, 2}, {{2, 1}, {1, 2}}, "none"},
        {{4, 4}, {0, 0}, {3, 3}, {{3, 3}}, "none"},
        {{4, 1}, {0, 0}, {3, 0}, {{0, 0}}, "(3,0)"},                  // off a seat
        {{5, 1}, {0, 0}, {4, 0}, {{0, 0}, {1, 0}}, "(2,0)(4,0)"},     // out of the middle of a piece
        {{5, 1}, {0, 0}, {4, 0}, {{0, 0}, {1, 0}, {3, 0}}, "(4,0)"},  // and past a closed-off corner
    };
    for (const Case& c : cases) {
        HomeMapVO map(nullptr, MapType::floor, c.size.x, c.size.y);
        for (const Cell cell : c.blocked) map.SetBlocked(*map.GetTileVO(cell.x, cell.y), true);
        EXPECT_EQ(PathText(map, c.start, c.target), c.path);
    }
}

TEST(PathSearch, OneThatIgnoresFurnitureLeavesNoTraceInTheNext) {
    HomeMapVO map(nullptr, MapType::floor, 3, 1);
    map.SetBlocked(*map.GetTileVO(1, 0), true);
    EXPECT_EQ(PathText(map, {0, 0}, {2, 0}), "none");
    // Level 3 walks through the blocked tile. The search after it must find the tile blocked
    // again.
    EXPECT_EQ(PathText(map, {0, 0}, {2, 0}, 3), "(2,0)");
    EXPECT_EQ(PathText(map, {0, 0}, {2, 0}), "none");
}

// Returns -1 if a leg isn't straight or crosses furniture.
int WalkedCost(const HomeMapVO& map, Cell at, const TilePath& path) {
    int cost = 0;
    for (const TileVO* point : path) {
        const int dx = engine::Clamp(point->x - at.x, -1, 1), dy = engine::Clamp(point->y - at.y, -1, 1);
        // On a crooked leg the walk misses its point: from (0,0) towards (2,1) it goes to (1,1),
        // (2,2) and on until it hits furniture or leaves the map, which ends it with -1.
        for (; at != Cell{point->x, point->y}; cost += StepCost(dx, dy)) {
            at = {at.x + dx, at.y + dy};
            if (!map.IsWalkable(at.x, at.y)) return -1;
        }
    }
    return cost;
}

// The furniture changes between searches, so a stale cache shows too.
TEST(PathSearchFuzz, ReachesWhatAPlainSearchReachesAndAsCheaply) {
    std::mt19937 random(Damage::Seed());
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    PlainSearch plain;
    TilePath path;
    for (int round = 0; round < 150; ++round) {
        HomeMapVO map(nullptr, MapType::floor, 1 + below(24), 1 + below(12));
        const auto anyTile = [&]() -> TileVO& { return map.Tiles()[below(map.maxX * map.maxY)]; };
        for (int search = 0; search < 100; ++search) {
            // Two searches in three change a tile first, and four of five such changes block it,
            // so the map slowly fills up.
            if (below(3) > 0) map.SetBlocked(anyTile(), below(5) > 0);
            TileVO &start = anyTile(), &target = anyTile();
            const bool isFound = FindPath::GetPath(nullptr, map, start, target, 0, path);
            // From inside furniture without a free neighbour the path leaps over blocked tiles, as
            // in the last case of the table, and WalkedCost would take that for a failure.
            if (!map.IsWalkable(start.x, start.y) && map.NeighboursOf(start).IsEmpty()) continue;
            ASSERT_EQ(isFound ? WalkedCost(map, {start.x, start.y}, path) : -1,
                      plain.Cost(map, {start.x, start.y}, {target.x, target.y}))
                << "round " << round << ", search " << search;
        }
    }
}

}  // namespace
}  // namespace rail::home
