/*
 * Finds furniture that overlaps or crowds other furniture in a room and colours the design grid to
 * show it. RefreshTiles handles the floor and then the wall: FindConflicts sets `isBlock` on the
 * pieces, PaintGrid turns those flags into tile colours, and the result says whether any piece is
 * blocked. The flags and `isError` stay as they are until the next refresh, and other code reads
 * them in between.
 */
#include <algorithm>

#include "core/settings/game_setting.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_part.h"

namespace rail::home {

namespace {

bool CompetesForTiles(const HomeFurniture& piece, const HomeFurniture& other) {
    // Pieces of one stack, or on different sorting layers, may share a tile.
    return !piece.IsStackedWith(other) && piece.ca().sortingLayer == other.ca().sortingLayer;
}

// A floor piece is in the way of a wall piece that juts out over its row, and a wall piece in the way of a floor piece
// that is higher than its row.
bool IsInTheWayOf(const HomeFurniture& piece, const HomeFurniture& other) {
    if (piece.OwnMap() == other.OwnMap()) return CompetesForTiles(piece, other);
    // If the other piece takes up 2 rows on this grid, a piece in row 1 is in its way and one in
    // row 2 is clear.
    return !piece.IsStackedWith(other) && piece.PosY < other.RowsOn(piece.OwnMap());
}

bool HasSafeArea(const HomeFurniture& piece) { return piece.ca().safeArea && piece.OwnMap() == MapType::floor; }

// Sets `isBlock` on every piece that overlaps another, or that stands in another's safe area.
void FindConflicts(const FurnitureList& pieces, bool acrossGrids) {
    for (const Ref<HomeFurniture>& piece : pieces) {
        piece->isBlock = false;
        const auto test = [&](TileVO* tile) {
            for (const Ref<HomeFurniture>& other : tile->homeFurniture())
                piece->isBlock |= IsInTheWayOf(*piece, *other);
        };
        piece->ForeachTiles(test, acrossGrids);
    }
    // Needs its own pass after the first, which resets each flag as it goes and would wipe out
    // marks made on later pieces.
    for (const Ref<HomeFurniture>& piece : pieces) {
        if (!HasSafeArea(*piece)) continue;
        piece->ForeachSafeTiles([&](TileVO* tile) {
            const auto intruder = std::ranges::find_if(tile->homeFurniture(), [&](const Ref<HomeFurniture>& other) {
                return CompetesForTiles(*piece, *other);
            });
            // Both sides are marked, the intruder and the piece whose area it stands in.
            if (intruder != tile->homeFurniture().end()) (*intruder)->isBlock = piece->isBlock = true;
        });
    }
}

void PaintGrid(HomeMap& map, const FurnitureList& pieces, const HomeFurniture* dragged) {
    const bool isWall = map.vo.mapType == MapType::wall;
    if (GameSetting::Instance().useDynamicGrid) map.InitView(nullptr);
    for (TileVO& tile : map.vo.Tiles()) {
        tile.isError = false;
        tile.ResetShow(isWall);
    }
    for (const Ref<HomeFurniture>& piece : pieces) {
        const auto paint = [&](TileVO* tile) {
            // An error sticks for the rest of the pass, so the dragged piece's selection colour
            // never covers another piece's conflict.
            tile->isError |= piece->isBlock;
            if (tile->isError) {
                tile->ErrorShow(isWall);
            } else if (piece == dragged) {
                tile->SelectShow(isWall);
            }
        };
        piece->ForeachTiles(paint);
        if (HasSafeArea(*piece)) piece->ForeachSafeTiles(paint);
    }
}

}  // namespace

bool RoomEditor::RefreshTiles(std::int32_t index, bool isDesign) {
    HOT_PATCH_HOME(editor, RefreshTiles, index, isDesign);
    if (_home.homeMode != HomeMode::DesignMode) return false;
    const RoomVO& room = _home.RoomAt(index);
    bool hasConflict = false;
    for (const MapType type : {MapType::floor, MapType::wall}) {
        // A copy, so that dropping the coverings below leaves the room's own list whole.
        FurnitureList pieces = type == MapType::floor ? room.floorFurniture : room.wallFurniture;
        std::erase_if(pieces, [](const Ref<HomeFurniture>& piece) { return piece->IsCovering(); });
        FindConflicts(pieces, isDesign);
        PaintGrid(room.Map(type), pieces, _home.drag.moveFurniture());
        hasConflict |= std::ranges::any_of(pieces, [](const Ref<HomeFurniture>& piece) { return piece->isBlock; });
    }
    return hasConflict;
}

// Asks the floor map only, whereas the result of RefreshTiles covers the wall as well.
bool RoomEditor::IsRoomTileError(std::int32_t idx) const { return _home.RoomAt(idx).floorMap().IsTileError(); }

}  // namespace rail::home
