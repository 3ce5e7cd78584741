#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/scene/game_object.h"
#include "home/rooms/tile.h"

namespace rail::home {

class HomeMap;
class RoomVO;

// A tile's neighbours for the path search, without allocation.
class Neighbours {
public:
    void Add(TileVO* tile) {  // ignores null
        if (tile != nullptr) _tiles[_count++] = tile;
    }
    TileVO* const* begin() const { return _tiles.data(); }
    TileVO* const* end() const { return begin() + _count; }
    bool IsEmpty() const { return _count == 0; }

private:
    std::array<TileVO*, 8> _tiles;
    std::size_t _count = 0;
};

// The tiles of a grid, and where characters can walk on it.
class HomeMapVO final : public Object {
public:
    // Throws ArgumentException for a negative or absurd size. A grid without an owner has no views.
    HomeMapVO(HomeMap* homeMap, MapType type, std::int32_t sizeX, std::int32_t sizeY);
    HomeMapVO(const HomeMapVO&) = delete;

    bool Contains(std::int32_t x, std::int32_t y) const { return x >= 0 && y >= 0 && x < maxX && y < maxY; }
    TileVO* GetTileVO(std::int32_t x, std::int32_t y) { return Contains(x, y) ? &_tiles[PlaceOf(x, y)] : nullptr; }
    std::span<TileVO> Tiles() { return _tiles; }  // column by column

    bool IsWalkable(std::int32_t x, std::int32_t y) const {
        if (!Contains(x, y)) return false;
        return _isBlocked[PlaceOf(x, y)] == 0 || (safeLevel != 0 && CanTilePass(_tiles[PlaceOf(x, y)]));
    }
    bool CanTilePass(const TileVO& tile) const;
    TileVO* GetNodeFromIndex(std::int32_t x, std::int32_t y) {
        return IsWalkable(x, y) ? &_tiles[PlaceOf(x, y)] : nullptr;
    }
    Neighbours NeighboursOf(const TileVO& tile);  // all that are walkable
    // The walkable tiles where a jump point search continues after reaching `node` from its `parent`.
    Neighbours GetNeighbours(const TileVO& node);

    // Tiles call this as furniture comes and goes.
    void SetBlocked(const TileVO& tile, bool isBlocked) {
        _isBlocked[PlaceOf(tile.x, tile.y)] = isBlocked;
        jumpLengths.clear();
    }
    bool IsBlocked(const TileVO& tile) const { return _isBlocked[PlaceOf(tile.x, tile.y)] != 0; }

    HomeMap* const owner;
    const MapType mapType;
    const std::int32_t maxX, maxY;
    // 0: colliding furniture blocks. 1 and 2: except the safe furniture of `master`. Otherwise nothing blocks.
    std::int32_t safeLevel = 0;
    Ref<Occupant> master;
    std::vector<std::int32_t> jumpLengths;  // the path search's cache; emptied when it is out of date

private:
    std::size_t PlaceOf(std::int32_t x, std::int32_t y) const { return static_cast<std::size_t>(x * maxY + y); }

    std::vector<TileVO> _tiles;
    std::vector<std::uint8_t> _isBlocked;  // apart from the tiles, so that a search scans few cache lines
};

enum class TileLook : std::uint8_t { Reset, Select, Error };

// A room's floor or wall: its tiles, searches for free ones, and the sprites that show them in design mode.
class HomeMap final : public Object {
public:
    HomeMap(RoomVO& room, MapType mapType, std::int32_t sizeX, std::int32_t sizeY);
    ~HomeMap() override;

    TileVO* GetTileVO(std::int32_t x, std::int32_t y) { return vo.GetTileVO(x, y); }  // null outside the grid
    TileVO* GetTileVOFromVector2(engine::Vector2 pos);                                // rounds
    // On the floor, this stops one row after those that design mode allows.
    void ForechTiles(const std::function<void(TileVO* tile)>& action);
    bool IsTileError();

    // If the rectangle isn't free, the start is set to its first tile that is taken or outside the grid.
    bool IsTileRangeEmpty(std::int32_t& startX, std::int32_t& startY, std::int32_t xLength, std::int32_t yLength,
                          std::string_view layer);
    // Tiles without colliding furniture and, if the manager says so, without characters. A tile's index is
    // x * `TileIdxParam` + y.
    std::vector<std::int32_t> GetEmptyTiles();
    std::int32_t GetEmptyTileIdx();  // a random one, or -1
    TileVO* GetEmptyTile();          // a random one, or null

    void InitView(engine::GameObject* p);  // below `p`, or "HomeMain"; the views start invisible
    void ClearView();
    Shared<engine::Sprite> GetLook(TileLook look, bool isWall);

    RoomVO& owner;
    HomeMapVO vo;

private:
    std::vector<TileVO*> FreeTiles();
    void CreateView(TileVO& tile);

    Ref<engine::GameObject> parentObj;
    std::array<std::optional<Shared<engine::Sprite>>, 6> _looks;  // a missing one is reported once
};

}  // namespace rail::home
