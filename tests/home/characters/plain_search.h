/*
 * Computes the price of the cheapest route between two map cells without returning the route
 * itself. Reached cells go on a heap ordered by cost so far plus `StepCost` to the target, and
 * each entry of `_cells` carries the number of the search that wrote it. Raising `_search`
 * outdates the old entries at once.
 */
#pragma once

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <tuple>
#include <vector>

#include "home/rooms/home_map.h"

namespace rail::home {

// Ten per straight step, 14 per diagonal: (3, -1) is one diagonal and two straight steps, 14 + 20
// = 34.
inline int StepCost(int dx, int dy) {
    return 14 * std::min(std::abs(dx), std::abs(dy)) + 10 * std::abs(std::abs(dx) - std::abs(dy));
}

// A* from cell to cell, by the same rules of movement as the game's search. It keeps its memory between searches.
class PlainSearch {
public:
    // Returns the cost of the cheapest way, or -1.
    int Cost(const HomeMapVO& map, Cell start, Cell target) {
        _cells.resize(static_cast<std::size_t>(map.maxX * map.maxY));
        _open.clear();
        ++_search;
        const auto reach = [&](int x, int y, int cost) {
            Known& known = _cells[x * map.maxY + y];
            if (known.search == _search && known.cost <= cost) return;
            known = {_search, cost};
            const int rest = StepCost(target.x - x, target.y - y);
            _open.emplace_back(cost + rest, rest, x, y);
            std::ranges::push_heap(_open, std::greater());
        };
        reach(start.x, start.y, 0);
        while (!_open.empty()) {
            std::ranges::pop_heap(_open, std::greater());
            const auto [total, rest, x, y] = _open.back();
            _open.pop_back();
            if (rest == 0) return total;
            // A cheaper way to this cell was found after this entry was pushed.
            if (total - rest > _cells[x * map.maxY + y].cost) continue;
            for (int dx = -1; dx <= 1; ++dx) {
                for (int dy = -1; dy <= 1; ++dy) {
                    if (!map.IsWalkable(x + dx, y + dy)) continue;
                    // On a straight step one of these two cells is the step's own goal, so just
                    // diagonals can squeeze.
                    const bool isSqueeze = !map.IsWalkable(x + dx, y) && !map.IsWalkable(x, y + dy);
                    if (!isSqueeze || Cell{x, y} == start) reach(x + dx, y + dy, total - rest + StepCost(dx, dy));
                }
            }
        }
        return -1;
    }

private:
    struct Known {
        int search = 0, cost = 0;
    };

    std::vector<Known> _cells;
    std::vector<std::tuple<int, int, int, int>> _open;
    int _search = 0;
};

}  // namespace rail::home
