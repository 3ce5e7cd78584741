/*
 * Puts a piece of furniture on the cells of a room's map and takes it off again. LoadBuild settles
 * the room and the limited cell first, then ClaimTiles walks the footprint with ForeachTiles,
 * registers the piece on each tile and remembers the tile in _claimedTiles. FreeTiles undoes that
 * remembered list, not the current footprint, so it still works after the position or room has
 * changed. The other methods answer questions of geometry from PosX, PosY and the cell sizes: the
 * ring around the piece, its centre and the range it may slide in.
 */
#include <algorithm>
#include <cstdlib>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "home/furniture/furniture_click_button.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "records/bay_info.h"
#include "records/coach_ca.h"
#include "records/pos_type.h"

namespace rail::home {

void HomeFurniture::LoadBuild(std::int32_t posWidth, std::int32_t posHeight, std::int32_t index, RoomVO* room) {
    HOT_PATCH(HomeFurniture, LoadBuild, posWidth, posHeight, index, room);
    if (isRecycled)
        throw InvalidOperationException(Format("{0} has been removed and can't be placed", ca().DebugName()));
    // Without a room argument, the room already held is kept if the index matches; otherwise the
    // manager looks it up.
    if (room == nullptr) room = _room && index == roomIdx ? _room.Get() : &Manager().RoomAt(index);
    if (_room && _room != room) _room->Unlist(*this);
    _room = room;
    roomIdx = index;
    PosX = IsCovering() ? 0 : LimitCells(posWidth);
    PosY = IsCovering() ? 0 : LimitCells(posHeight);
    // The position must be set by now, because the walk over the footprint starts from PosX and
    // PosY.
    ClaimTiles();
    GetTran().SetLocalPosition(GetPos(PosX, PosY));
}

void HomeFurniture::ReleaseContain(RoomVO* room) {
    HOT_PATCH(HomeFurniture, ReleaseContain, room);
    if (ClickButton) ClickButton->SetActive(false);
    ReleaseTileVOContain();
    if (_room) _room->Unlist(*this);
    if (room != nullptr) room->Unlist(*this);
}

void HomeFurniture::ReleaseTileVOContain() {
    // A shell keeps its claimed tiles, although its position is reset like that of other pieces.
    if (!IsShell()) FreeTiles();
    PosX = PosY = -1;
}

void HomeFurniture::ForeachTiles(const TileAction& action, bool isDesign, RoomVO* room) const {
    const Shared<RoomVO> kept(room != nullptr ? room : &Room());
    const MapType otherType = OwnMap() == MapType::floor ? MapType::wall : MapType::floor;
    HomeMapVO& own = kept->Map(OwnMap()).vo;
    HomeMapVO& other = kept->Map(otherType).vo;
    const Cell origin{PosX, PosY};
    // The end is exclusive and cut to the map. A piece 2 cells wide at PosX -1 visits only x = 0,
    // and the hole test still gets offset 1, because it counts from the uncut origin.
    const Cell end{std::min(PosX + GetCellX(), own.maxX), std::min(PosY + RowsOn(OwnMap()), own.maxY)};
    const std::int32_t otherRows = isDesign ? std::min(RowsOn(otherType), other.maxY) : 0;
    for (std::int32_t x = std::max(origin.x, 0); x < end.x; ++x) {
        for (std::int32_t y = std::max(origin.y, 0); y < end.y; ++y) {
            if (!IsInHole(x - origin.x, y - origin.y)) action(own.GetTileVO(x, y));
        }
        for (std::int32_t y = 0; y < otherRows; ++y) action(other.GetTileVO(x, y));
    }
}

void HomeFurniture::ForeachSafeTiles(const TileAction& action, RoomVO* room) const {
    const Shared<RoomVO> kept(room != nullptr ? room : &Room());
    HomeMapVO& own = kept->Map(OwnMap()).vo;
    // Both corners lie one cell outside the footprint. A 1 by 1 piece at (2, 2) gives (1, 1) to
    // (3, 3), so 8 tiles are visited, diagonals included; parts beyond the map are left out.
    const Cell low{PosX - 1, PosY - 1}, high{PosX + GetCellX(), PosY + RowsOn(OwnMap())};
    for (std::int32_t x = std::max(low.x, 0); x <= std::min(high.x, own.maxX - 1); ++x) {
        for (std::int32_t y = std::max(low.y, 0); y <= std::min(high.y, own.maxY - 1); ++y) {
            if (x == low.x || x == high.x || y == low.y || y == high.y) action(own.GetTileVO(x, y));
        }
    }
}

engine::Vector3 HomeFurniture::GetPos(std::int32_t posWidth, std::int32_t posHeight) const {
    const auto middle = [](std::int32_t start, std::int32_t cells) {
        return static_cast<float>(start) + static_cast<float>(cells) / 2;
    };
    return Manager().GetLocalPosition(middle(posWidth, GetCellX()), middle(posHeight, RowsOn(OwnMap())), OwnMap());
}

std::int32_t HomeFurniture::GetTileIdx() const { return PosX * Manager().TileIdxParam + PosY; }

RoomVO& HomeFurniture::Room() const { return _room ? *_room : Manager().RoomAt(roomIdx); }

bool HomeFurniture::MayStandIn(std::int32_t bayTypeId) const {
    return ca().posTypes.empty() ||
           std::ranges::any_of(ca().posTypes, [&](const PosType& allowed) { return allowed.type.id == bayTypeId; });
}

// Returns false, with both clamps unchanged, if the piece is tied to bay types and the coach has
// none of them.
bool HomeFurniture::GetLeftRightClampByRoomCA(const CoachCA& coach, std::int32_t compareX, std::int32_t& leftClamp,
                                              std::int32_t& rightClamp) const {
    if (ca().posTypes.empty()) {
        leftClamp = 0;
        rightClamp = coach.CoachX - GetCellX();
        return true;
    }
    const RecordList<BayInfo>& bays = coach.bayInfos;
    std::optional<std::int32_t> nearest;
    for (std::size_t i = 0; i < bays.size(); ++i) {
        if (!MayStandIn(bays[i].bayType.id)) continue;
        // With bay offsets 5 and 12, CoachX 20 and a piece 2 cells wide, the ranges are 0 to 4 and
        // 6 to 18.
        const std::int32_t left = i == 0 ? 0 : bays[i - 1].offsetX + 1;
        const std::int32_t right = i + 1 == bays.size() ? coach.CoachX - GetCellX() : bays[i].offsetX - 1;
        const bool isInside = left < compareX && compareX < right;
        const std::int32_t distance = std::min(std::abs(compareX - left), std::abs(compareX - right));
        // On a tie the earlier bay stays: compareX 5 is 1 away from both 0 to 4 and 6 to 18, so
        // the first is used.
        if (!isInside && nearest && distance >= *nearest) continue;
        leftClamp = left;
        rightClamp = right;
        if (isInside) return true;
        nearest = distance;
    }
    return nearest.has_value();
}

void HomeFurniture::ClaimTiles() {
    // Frees first, so that placing a piece again leaves no entry on its old tiles.
    FreeTiles();
    if (IsCovering()) return;
    const auto claim = [this](TileVO* tile) {
        tile->AddFurniture(*this);
        _claimedTiles.emplace_back(tile);
    };
    ForeachTiles(claim);
}

void HomeFurniture::FreeTiles() {
    for (const Ref<TileVO>& tile : _claimedTiles) {
        if (tile) tile->RemoveFurniture(*this);
    }
    _claimedTiles.clear();
}

}  // namespace rail::home
