/*
 * Finds places in a coach, a tile for a character or a cell for a piece of furniture. The tile
 * lookups read the floor or wall map directly, and several return null when nothing suits. Placing
 * a piece goes through a PlaceSearch made for that one request. Its constructor marks the cells
 * ruled out by the other grid and by the reserved cells, Compartments lists the stretches to try,
 * and Search floods them one after another until one yields a cell. The floods share one set of
 * marks, so what an earlier one learned about taken tiles serves the later ones.
 */
#include <algorithm>
#include <cstdlib>

#include "engine/math/random.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/room.h"
#include "records/bay_info.h"
#include "records/coach_ca.h"
#include "script/containers/random.h"

namespace rail::home {

namespace {

// A stretch of the coach between two dividers, and where to start looking in it.
struct Compartment {
    Cell start;
    std::int32_t minX, maxX;  // `maxX` is exclusive
    std::int32_t distance;    // to the wished column; -1 if the compartment contains it
};

// A breadth-first search for a cell where a piece fits. Every taken tile that it meets rules out all the cells from
// which the piece would cover it, so few rectangles are tested.
class PlaceSearch {
public:
    // Holds references only, so the room and the piece must outlive the search.
    PlaceSearch(const RoomVO& room, const HomeFurniture& piece, const std::vector<Cell>& reserved)
        : _room(room),
          _piece(piece),
          _map(room.Map(piece.OwnMap())),
          _area{_map.vo.maxX, engine::Clamp(room.UsableRows(piece.OwnMap()), 0, _map.vo.maxY)},
          _size{piece.GetCellX(), piece.RowsOn(piece.OwnMap())},
          _marks(static_cast<std::size_t>(_area.x * _area.y)) {
        RuleOutOtherGrid();
        for (const Cell cell : reserved) RuleOutAround(cell);
    }

    // Those that the piece may stand in, nearest first. Each bay closes the compartment on its left, but the last one
    // runs to the end of the coach.
    std::vector<Compartment> Compartments(Cell wished) const {
        const RecordList<BayInfo>& bays = _room.ca().bayInfos;
        std::vector<Compartment> found;
        for (std::size_t i = 0; i < bays.size(); ++i) {
            // A bay that doesn't suit the piece is skipped, but its offset still bounds its
            // neighbours.
            if (!_piece.MayStandIn(bays[i].bayType.id)) continue;
            // With bay offsets that come to 10, 20 and 30 cells in an area 32 wide, the
            // compartments are 0 to 9, 10 to 19 and 20 to 31.
            const std::int32_t minX = i == 0 ? 0 : LimitCells(bays[i - 1].offsetX);
            const std::int32_t maxX = i + 1 == bays.size() ? _area.x : LimitCells(bays[i].offsetX);
            const bool isInside = wished.x >= minX && wished.x < maxX;
            // A cell names the piece's lowest column and row, so half the size is taken off to
            // centre it. Between 10 and 20, a piece 4 wide starts at 15 - 2 = 13 and covers 13 to
            // 16.
            const Cell middle{(minX + maxX) / 2 - _size.x / 2, _area.y / 2 - _size.y / 2};
            found.push_back({.start = isInside ? wished : middle,
                             .minX = minX,
                             .maxX = maxX,
                             .distance = isInside ? -1 : std::abs(wished.x - maxX)});
        }
        // The -1 puts the compartment with the wished column first, and a stable sort keeps equals
        // in coach order.
        std::ranges::stable_sort(found, {}, &Compartment::distance);
        return found;
    }

    // Returns the first fitting cell in order of steps from the start, or nothing once all
    // reachable cells are used up.
    std::optional<Cell> Search(const Compartment& compartment) {
        std::vector<Cell> queue{compartment.start};
        // A start outside the area has no mark to set, and Fits turns it down before reading one.
        if (IsInArea(compartment.start)) MarksAt(compartment.start).isVisited = true;
        for (std::size_t i = 0; i < queue.size(); ++i) {
            // A copy, because push_back below may move the queue's storage.
            const Cell cell = queue[i];
            if (Fits(cell, compartment)) return cell;
            for (const Cell step : {Cell{0, 1}, Cell{0, -1}, Cell{-1, 0}, Cell{1, 0}}) {
                const Cell next{cell.x + step.x, cell.y + step.y};
                // Cells where the piece doesn't fit are still passed through, so the search gets
                // past furniture to free space behind it.
                if (!IsInArea(next) || next.x < compartment.minX || next.x >= compartment.maxX) continue;
                // Marking a cell when it is queued, not when it is tested, keeps it from entering
                // the queue twice.
                if (!std::exchange(MarksAt(next).isVisited, true)) queue.push_back(next);
            }
        }
        return std::nullopt;
    }

private:
    struct Marks {
        bool isVisited = false;
        // The piece can't have its lowest column and row here.
        bool isRuledOut = false;
    };

    // A wall piece also needs free floor, as deep as it juts out. A floor piece also needs free wall, as high as it is.
    void RuleOutOtherGrid() {
        const MapType other = _piece.OwnMap() == MapType::floor ? MapType::wall : MapType::floor;
        const std::int32_t reach = _piece.RowsOn(other);
        for (const TileVO& tile : _room.Map(other).vo.Tiles()) {
            // Rows on both grids count from the edge where wall and floor meet. A floor piece 3
            // rows high reaches wall rows 0 to 2, so what hangs at row 3 or above doesn't matter.
            if (tile.y >= reach) continue;
            for (const Ref<HomeFurniture>& obstacle : tile.homeFurniture()) {
                // Rows past the area can be left out, since Fits refuses a piece that would reach
                // them.
                const std::int32_t rows = std::min(obstacle->RowsOn(_piece.OwnMap()), _area.y);
                for (std::int32_t row = 0; row < rows; ++row) RuleOutAround({tile.x, row});
            }
        }
    }

    void RuleOutAround(Cell taken) {
        // For a piece of 3 by 2 and a taken cell (5, 3), this rules out columns 3 to 5 in rows 2
        // and 3. A size of 0 counts as 1, so that at least the taken cell is ruled out.
        for (std::int32_t x = std::max(taken.x - std::max(_size.x, 1) + 1, 0); x <= taken.x; ++x) {
            for (std::int32_t y = std::max(taken.y - std::max(_size.y, 1) + 1, 0); y <= taken.y; ++y) {
                if (IsInArea({x, y})) MarksAt({x, y}).isRuledOut = true;
            }
        }
    }

    // The cheap tests come first, as the range test has to look at tiles.
    bool Fits(Cell cell, const Compartment& compartment) {
        if (!IsInArea(cell) || MarksAt(cell).isRuledOut) return false;
        if (cell.x + _size.x > compartment.maxX || cell.y + _size.y > _area.y) return false;
        if (_map.IsTileRangeEmpty(cell.x, cell.y, _size.x, _size.y, _piece.ca().sortingLayer.Text())) return true;
        // Passes the refusal on to cells around, which are then turned down without a range test
        // of their own.
        RuleOutAround(cell);
        return false;
    }

    bool IsInArea(Cell cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < _area.x && cell.y < _area.y; }
    // Column by column: with 6 rows, cell (2, 3) is at 2 * 6 + 3 = 15. There is no range check, so
    // callers ask IsInArea first.
    Marks& MarksAt(Cell cell) { return _marks[static_cast<std::size_t>(cell.x * _area.y + cell.y)]; }

    const RoomVO& _room;
    const HomeFurniture& _piece;
    HomeMap& _map;
    // `_marks` takes its length from `_area`, which reads `_map`, so these must stay declared in
    // this order.
    const Cell _area, _size;
    std::vector<Marks> _marks;
};

}  // namespace

TileVO* RoomVO::GetEmptySideTile(bool isright) const {
    for (const Cell cell : isright ? rightPos : leftPos) {
        TileVO* tile = floorMap().GetTileVO(cell.x, cell.y);
        if (tile != nullptr && tile->isEmpty()) return tile;
    }
    return nullptr;
}

// The tile may be taken, unlike that of GetEmptySideTile.
TileVO* RoomVO::GetOutTile() const {
    if (leftPos.empty()) return nullptr;
    const Cell cell = leftPos[static_cast<std::size_t>(vj::Random::Range(0, static_cast<int>(leftPos.size())))];
    return floorMap().GetTileVO(cell.x, cell.y);
}

TileVO* RoomVO::GetRandomTile() const {
    HomeMapVO& floor = floorMap().vo;
    // On a smaller floor the lower bound 1 would exceed the upper one.
    if (floor.maxX < 2 || floor.maxY < 2) return nullptr;
    const std::int32_t x = vj::Random::Range(1, floor.maxX - 1);
    return floor.GetTileVO(x, vj::Random::Range(1, floor.maxY - 1));
}

// Searches the offsets from -r to r - 1.
TileVO* RoomVO::GetEmptyAroundTile(const TileVO& vo, std::int32_t r) const {
    HomeMapVO& floor = floorMap().vo;
    // A radius of 0 would cover no tile at all, so the search starts at 1 or more.
    for (std::int32_t radius = std::max(r, 1); radius < 1000; ++radius) {
        const Cell low{std::max(vo.x - radius, 0), std::max(vo.y - radius, 0)};
        const Cell high{std::min(vo.x + radius, floor.maxX), std::min(vo.y + radius, floor.maxY)};
        for (std::int32_t x = low.x; x < high.x; ++x) {
            for (std::int32_t y = low.y; y < high.y; ++y) {
                // The clamped bounds keep the tile inside the grid. IsBare also refuses tiles with
                // characters or a walking target, which isEmpty would accept.
                if (floor.GetTileVO(x, y)->IsBare()) return floor.GetTileVO(x, y);
            }
        }
        // The square covers the whole floor, so a wider one would find nothing new.
        if (low == Cell{0, 0} && high == Cell{floor.maxX, floor.maxY}) break;
    }
    return nullptr;
}

TileVO* RoomVO::GetEmptySizeTile(std::int32_t sizeX, std::int32_t sizeY) const {
    HomeMap& floor = floorMap();
    // Tries random spots, so null doesn't prove that the floor is full.
    for (int tries = 0; tries < 1000; ++tries) {
        std::int32_t x = engine::Random::Range(0, floor.vo.maxX);
        std::int32_t y = engine::Random::Range(0, floor.vo.maxY);
        if (floor.IsTileRangeEmpty(x, y, sizeX, sizeY, {})) return floor.GetTileVO(x, y);
    }
    return nullptr;
}

TileVO* RoomVO::GetNearTile(float x, float y, MapType mapType) const {
    const HomeManager& home = Manager();
    if (mapType == MapType::wall)
        return wallMap().GetTileVO(WholeCells(x / home.measures.CellX), WholeCells(y / home.measures.CellY));
    // It divides by the coach's width in cells, not by the cell's width. Scripts may rely on that.
    const std::int32_t row = WholeCells(y / -home.measures.CellZ);
    // Each row shifts x by one cell width, which is why the row is worked out first.
    const float column = (home.measures.CellX * static_cast<float>(row) + x) / static_cast<float>(ca().CoachX);
    return floorMap().GetTileVO(WholeCells(column), row);
}

std::int32_t RoomVO::GetEmptyTilesCount() const { return static_cast<std::int32_t>(floorMap().GetEmptyTiles().size()); }

// `x` and `y` carry the wished cell in and the result out. They stay as they were if no bay
// accepts the piece.
bool RoomVO::GetFurniturePlacePos(const HomeFurniture& f, std::int32_t& x, std::int32_t& y,
                                  const std::vector<Cell>& reserved) const {
    PlaceSearch search(*this, f, reserved);
    const std::vector<Compartment> compartments = search.Compartments({LimitCells(x), LimitCells(y)});
    if (compartments.empty()) return false;
    std::optional<Cell> found;
    for (auto each = compartments.begin(); !found && each != compartments.end(); ++each) found = search.Search(*each);
    // If all compartments are full, the caller still gets the start cell of the first one,
    // together with false.
    const Cell cell = found.value_or(compartments.front().start);
    x = cell.x;
    y = cell.y;
    return found.has_value();
}

}  // namespace rail::home
