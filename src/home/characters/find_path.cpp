#include "home/characters/find_path.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <span>
#include <utility>

#include "base/registry/convert.h"
#include "core/util/one_instance.h"
#include "home/characters/heap.h"

namespace rail::home {
namespace {

// For each cell and direction, what a jump that starts on that cell meets when no target is in its way: the number of
// cells it covers, positive if the last of them is a jump point and negative if it ends at an obstacle.
class JumpTable {
public:
    explicit JumpTable(HomeMapVO& map) : _map(map) {
        if (map.jumpLengths.empty()) Fill();
    }

    // Jumps from `node`, which is walkable, to the target or the next jump point. Null if it meets neither.
    TileVO* Jump(const TileVO& node, int dx, int dy, const TileVO& target) const {
        const int length = At(node.x, node.y, dx, dy);
        const int steps = StepsToTarget(node, dx, dy, target, std::abs(length)).value_or(length - 1);
        return steps >= 0 ? _map.GetTileVO(node.x + steps * dx, node.y + steps * dy) : nullptr;
    }

private:
    // The step at which the jump meets the target, or can reach it in a straight line.
    std::optional<int> StepsToTarget(const TileVO& node, int dx, int dy, const TileVO& target, int covered) const {
        const int toX = target.x - node.x, toY = target.y - node.y;
        if ((dx == 0 && toX != 0) || (dy == 0 && toY != 0)) return std::nullopt;
        const int alongX = toX * dx, alongY = toY * dy;
        const bool isDiagonal = dx != 0 && dy != 0;
        const int steps = isDiagonal ? std::min(alongX, alongY) : alongX + alongY;
        if (steps < 0 || steps >= covered) return std::nullopt;
        if (!isDiagonal || alongX == alongY) return steps;
        const int sideX = alongX > alongY ? dx : 0, sideY = alongX > alongY ? 0 : dy;
        const int sideCovered = std::abs(At(node.x + steps * dx + sideX, node.y + steps * dy + sideY, sideX, sideY));
        return sideCovered >= std::abs(alongX - alongY) ? std::optional(steps) : std::nullopt;
    }

    // Straight directions first, since the diagonal ones read them. Each is filled from its far end.
    void Fill() {
        constexpr Cell directions[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
        _map.jumpLengths.resize(static_cast<std::size_t>(_map.maxX * _map.maxY) * slotsPerCell);
        for (const auto [dx, dy] : directions) {
            for (int i = 0; i < _map.maxX; ++i) {
                for (int k = 0; k < _map.maxY; ++k) {
                    const int x = dx > 0 ? _map.maxX - 1 - i : i, y = dy > 0 ? _map.maxY - 1 - k : k;
                    _map.jumpLengths[Slot(x, y, dx, dy)] = Measure(x, y, dx, dy);
                }
            }
        }
    }

    int Measure(int x, int y, int dx, int dy) const {
        const auto isOpen = [&](int offsetX, int offsetY) { return _map.IsWalkable(x + offsetX, y + offsetY); };
        if (!isOpen(0, 0)) return 0;
        if (dx != 0 && dy != 0) {
            if ((!isOpen(-dx, 0) && isOpen(-dx, dy)) || (!isOpen(0, -dy) && isOpen(dx, -dy))) return 1;
            if (!isOpen(dx, 0) && !isOpen(0, dy)) return -1;
            if (At(x + dx, y, dx, 0) > 0 || At(x, y + dy, 0, dy) > 0) return 1;
        } else if ((!isOpen(dy, dx) && isOpen(dx + dy, dy + dx)) || (!isOpen(-dy, -dx) && isOpen(dx - dy, dy - dx))) {
            return 1;  // an obstacle beside it ends here
        }
        const int rest = At(x + dx, y + dy, dx, dy);
        return rest > 0 ? rest + 1 : rest - 1;
    }

    int At(int x, int y, int dx, int dy) const {
        return _map.Contains(x, y) ? _map.jumpLengths[Slot(x, y, dx, dy)] : 0;
    }
    std::size_t Slot(int x, int y, int dx, int dy) const {
        return static_cast<std::size_t>((x * _map.maxY + y) * slotsPerCell + (dx + 1) * 3 + dy + 1);
    }

    static constexpr int slotsPerCell = 9;

    HomeMapVO& _map;
};

int OctileDistance(const TileVO& a, const TileVO& b) {
    const int dx = std::abs(a.x - b.x), dy = std::abs(a.y - b.y);
    return 14 * std::min(dx, dy) + 10 * std::abs(dx - dy);
}

// A* over the jump points. Costs and parents are kept in the tiles, and count only for those that this search marked.
class JumpSearch {
public:
    bool Run(HomeMapVO& map, TileVO& start, const TileVO& target) {
        Begin(map.Tiles());
        Reach(start, nullptr, 0, target);
        return Continue(map, target);
    }

    // For a start in the middle of a piece: first a straight step out of it, to the nearest tiles that lead on.
    bool RunFromInside(HomeMapVO& map, const TileVO& start, const TileVO& target) {
        for (int distance = 2; distance < std::max(map.maxX, map.maxY); ++distance) {
            Begin(map.Tiles());
            for (TileVO& tile : map.Tiles()) {
                const bool isOnRing = std::max(std::abs(tile.x - start.x), std::abs(tile.y - start.y)) == distance;
                if (isOnRing && map.IsWalkable(tile.x, tile.y)) {
                    Reach(tile, nullptr, OctileDistance(start, tile), target);
                }
            }
            if (Continue(map, target)) return true;
        }
        return false;
    }

private:
    bool Continue(HomeMapVO& map, const TileVO& target) {
        const JumpTable jumps(map);
        while (_open.Count() > 0) {
            TileVO& current = _open.RemoveFirst();
            if (&current == &target) return true;
            MarkOf(current) = ClosedMark();
            for (const TileVO* neighbour : map.GetNeighbours(current)) {
                TileVO* next = jumps.Jump(*neighbour, neighbour->x - current.x, neighbour->y - current.y, target);
                if (next != nullptr) Reach(*next, &current, current.gCost + OctileDistance(current, *next), target);
            }
        }
        return false;
    }

    void Begin(std::span<const TileVO> tiles) {
        _firstTile = tiles.data();
        _openMark += 2;
        _open.Clear();
        if (_marks.size() >= tiles.size()) return;
        _marks.resize(tiles.size());
        _open = Heap<TileVO>(static_cast<int>(tiles.size()));
    }

    void Reach(TileVO& tile, TileVO* from, int cost, const TileVO& target) {
        std::uint64_t& mark = MarkOf(tile);
        const bool isOpen = mark == _openMark;
        if (mark == ClosedMark() || (isOpen && cost >= tile.gCost)) return;
        mark = _openMark;
        tile.gCost = cost;
        tile.hCost = OctileDistance(tile, target);
        tile.parent = from;
        isOpen ? _open.UpdateItem(tile) : _open.Add(tile);
    }

    std::uint64_t& MarkOf(const TileVO& tile) { return _marks[static_cast<std::size_t>(&tile - _firstTile)]; }
    std::uint64_t ClosedMark() const { return _openMark + 1; }

    Heap<TileVO> _open{0};
    std::vector<std::uint64_t> _marks;
    std::uint64_t _openMark = 0;  // new for each search, so that no mark has to be cleared
    const TileVO* _firstTile = nullptr;
};

Ref<HomeFurniture> FirstFurnitureOn(const TileVO& tile) {
    return tile.homeFurniture().empty() ? nullptr : tile.homeFurniture().front();
}

}  // namespace

bool FindPath::GetPath(Occupant* src, HomeMapVO& map, TileVO& startNode, TileVO& targetNode, std::int32_t sl,
                       TilePath& path) {
    path.clear();
    if (startNode.owner != &map || targetNode.owner != &map) return false;
    if (src != nullptr) {
        src->safeFurniture1 = FirstFurnitureOn(startNode);
        src->safeFurniture2 = FirstFurnitureOn(targetNode);
    }
    // Above level 0, what can be passed depends on who walks where.
    if (sl != 0 || map.safeLevel != 0) map.jumpLengths.clear();
    map.safeLevel = sl;
    map.master = src;
    if (&startNode == &targetNode) return true;

    static thread_local JumpSearch search;
    if (!map.IsWalkable(targetNode.x, targetNode.y)) return false;
    const bool isInside = !map.IsWalkable(startNode.x, startNode.y) && map.NeighboursOf(startNode).IsEmpty();
    if (!(isInside ? search.RunFromInside(map, startNode, targetNode) : search.Run(map, startNode, targetNode))) {
        return false;
    }
    for (TileVO* tile = &targetNode; tile != nullptr && tile != &startNode; tile = tile->parent) path.push_back(tile);
    std::ranges::reverse(path);
    return true;
}

Pathfinder::Pathfinder(Occupant* src, HomeMapVO& vo, TileVO& start, TileVO& target, PathfindingJobComplete callback)
    : master(src), mapBase(vo), startPosition(start), endPosition(target), completeCallback(std::move(callback)) {}

void Pathfinder::FindPath() {
    TilePath path;
    const bool isFound = home::FindPath::GetPath(master.Get(), *mapBase, *startPosition, *endPosition, 0, path);
    foundPath = isFound ? Convert<TilePath>::Box(path) : Value();
    jobDone = true;
}

void Pathfinder::NotifyComplete() const {
    if (completeCallback) completeCallback(foundPath);
}

PathfindManager& PathfindManager::GetInstance() { return OneInstance<PathfindManager>::Get(); }

void PathfindManager::RequestPathfind(Occupant* master, HomeMapVO& vo, TileVO& start, TileVO& target,
                                      Pathfinder::PathfindingJobComplete completeCallback) {
    Pathfinder job(master, vo, start, target, std::move(completeCallback));
    job.FindPath();
    job.NotifyComplete();
}

}  // namespace rail::home
