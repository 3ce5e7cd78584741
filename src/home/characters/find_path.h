#pragma once

#include <functional>
#include <vector>

#include "base/value/value.h"
#include "home/rooms/home_map.h"

namespace rail::home {

using TilePath = std::vector<TileVO*>;

// A jump point search on a grid with eight neighbours. A diagonal step may pass one blocked corner; only the first step
// may squeeze between two. From the middle of a piece, the first step leads straight out of it.
//
// How far each jump goes is worked out once per grid and kept until its furniture changes, so a search costs only as
// much as the corners it meets, and allocates nothing once it has met the largest grid.
class FindPath {
public:
    // Fills `path` with the points where the walk turns, without the start and with the target. It is empty if both are
    // the same tile. Returns false if there is no way, or a tile is of another grid. `src` may be null; `sl` is the
    // grid's `safeLevel`.
    static bool GetPath(Occupant* src, HomeMapVO& map, TileVO& startNode, TileVO& targetNode, std::int32_t sl,
                        TilePath& path);
};

// One search, for scripts. Its result is a list of tiles, or null if there is no way.
class Pathfinder final : public Object {
public:
    using PathfindingJobComplete = std::function<void(Value path)>;

    Pathfinder(Occupant* src, HomeMapVO& vo, TileVO& start, TileVO& target, PathfindingJobComplete callback);

    void FindPath();
    void NotifyComplete() const;

    Value foundPath;
    bool jobDone = false;

private:
    Ref<Occupant> master;
    Ref<HomeMapVO> mapBase;
    Ref<TileVO> startPosition, endPosition;
    PathfindingJobComplete completeCallback;
};

class PathfindManager final : public Object {
public:
    static PathfindManager& GetInstance();

    // Searches at once: the callback has run when this returns.
    void RequestPathfind(Occupant* master, HomeMapVO& vo, TileVO& start, TileVO& target,
                         Pathfinder::PathfindingJobComplete completeCallback);
};

}  // namespace rail::home
