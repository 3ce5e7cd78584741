/*
 * Lets a test decide what furniture and rooms learn about a character: both ways of sending it to
 * a tile merely assign `tile`, which `curTile` then reports, and the public fields answer the
 * other questions.
 */
#pragma once

#include "data/framework/ca_base.h"
#include "home/rooms/tile.h"

namespace rail::home {

// A character that does only what it is told.
class FakeOccupant final : public Occupant {
public:
    explicit FakeOccupant(std::int32_t recordId = 70000001) {
        _record.id = recordId;
        SetUp(_record);
    }

    TileVO* curTile() const override { return tile.Get(); }
    bool IsCrew() const override { return isCrew; }
    bool IsWorking() const override { return false; }
    bool IsVisible() const override { return true; }
    String OrderedUfid() const override { return orderedUfid; }
    // No path is searched; a target counts as reachable if it is empty.
    bool CanReach(TileVO& target) override { return target.isEmpty(); }
    void StandOn(TileVO& target) override { tile = target; }
    void WalkToTap(TileVO& target) override { tile = target; }

    Ref<TileVO> tile;
    bool isCrew = false;
    String orderedUfid = "";

private:
    CABase _record;
};

}  // namespace rail::home
