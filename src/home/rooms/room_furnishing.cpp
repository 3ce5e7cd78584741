/*
 * Puts furniture into a room, moves it, takes it out and turns it into a saved layout. New pieces
 * go through `CreateFurniture` and then `Place`, which lists them; moves go through
 * `MoveFurniture`, which releases the piece first and then uses `Place` too. `AllowedCell`,
 * `FreeCellNear` and `CellNearCamera` choose cells before that, as `Place` itself checks nothing.
 * Removal relies on `Recycle`, and `Unlist` drops a piece from the room's lists and pointers. The
 * floor map and the model must exist before the first piece is created.
 */
#include <algorithm>
#include <cmath>

#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/home_records.h"
#include "home/rooms/room.h"
#include "records/bay_info.h"
#include "records/coach_ca.h"
#include "records/home_template_ca.h"
#include "records/home_template_fvo.h"
#include "records/pile_up_furniture.h"

namespace rail::home {

namespace {

// Stands for "no cell given". `FirstInitFurniture` then takes the middle of the grid and
// `InitFurniture` a cell near the camera. Both parts must be -1: `InitFurniture` treats (-1, 5) as
// a real wish and places the piece at (0, 5).
constexpr Cell anywhere{-1, -1};

// `pieces` is a copy, because each piece leaves the room's lists.
template <class Test>
void RecycleFurnitureIf(FurnitureList pieces, const Test& test) {
    for (const Ref<HomeFurniture>& piece : pieces) {
        if (piece && test(*piece)) piece->Recycle();
    }
}

// Whether one of `pieces` was stacked directly on `bottom`, which need not be stackable itself.
bool Carries(const HomeFurniture& bottom, const FurnitureList& pieces) {
    return bottom.PosZ == 0 && std::ranges::any_of(pieces, [&](const Ref<HomeFurniture>& piece) {
               return piece->PosZ == 1 && piece->PosX == bottom.PosX && piece->PosY == bottom.PosY &&
                      piece->MayStandOn(bottom);
           });
}

}  // namespace

// The whole text is parsed and its records are looked up before the first piece is created, so a
// layout that fails these checks leaves the room as it was.
void RoomVO::LoadBuilds(std::string_view json) { LoadBuilds(ParseCheckedLayout(json)); }

void RoomVO::LoadBuilds(const RoomLayout& layout) {
    for (const LayoutEntry& entry : layout) {
        FirstInitFurniture(entry.id, entry.x, entry.y, entry.z, entry.ufid, entry.skinId);
    }
    // Comes last, because `Layout` doesn't save default pieces: a room saved with its default
    // floor has no entry for it, and the gap is filled here.
    CheckWalFloor();
}

void RoomVO::LoadBuilds(std::int32_t templateId) {
    const auto* furnishing = FindRecord<HomeTemplateCA>("HomeTemplateFactory", templateId);
    // An unknown template leaves the room unchanged, without an exception.
    if (furnishing == nullptr) return;
    for (const HomeTemplateFVO& entry : furnishing->furnitures) {
        FirstInitFurniture(entry.id.id, entry.x, entry.y, 0, "", 0);
    }
}

RoomLayout RoomVO::Layout() const {
    RoomLayout layout;
    const auto add = [&](const HomeFurniture& piece, Cell cell) {
        if (piece.ca().isDefault) return;
        layout.push_back({.id = piece.ca().id,
                          .ufid = piece.ufid,
                          .skinId = piece.SkinId(),
                          .x = cell.x,
                          .y = cell.y,
                          .z = piece.PosZ});
    };
    for (const FurnitureList* list : {&wallFurniture, &floorFurniture}) {
        for (const Ref<HomeFurniture>& piece : *list) add(*piece, {piece->PosX, piece->PosY});
    }
    // Carried pieces don't stand on the grid, so the cells given to earlier ones are remembered
    // here; otherwise two of them could be saved on the same spot. A piece of 2 x 1 cells given
    // (3, 0) has its end at (5, 1) and reserves (3, 0) and (4, 0).
    std::vector<Cell> reserved;
    ForeachCarried([&](const HomeFurniture& piece, const TileVO& tile) {
        const Cell cell = FreeCellNear(piece, tile, reserved);
        add(piece, cell);
        const Cell end{cell.x + piece.GetCellX(), cell.y + piece.GetCellZ()};
        for (const TileVO& each : _floorMap->vo.Tiles()) {
            if (each.x >= cell.x && each.x < end.x && each.y >= cell.y && each.y < end.y)
                reserved.push_back({each.x, each.y});
        }
    });
    return layout;
}

void RoomVO::ForeachCarried(const std::function<void(HomeFurniture& piece, const TileVO& tile)>& action) const {
    if (!_floorMap) return;
    for (const TileVO& tile : _floorMap->vo.Tiles()) {
        for (const Ref<Occupant>& character : tile.homeCharacter) {
            for (HomeFurniture* piece : character->CarriedFurniture()) action(*piece, tile);
        }
    }
}

HomeFurniture& RoomVO::FirstInitFurniture(std::int32_t id, std::int32_t x, std::int32_t y, std::int32_t z,
                                          const String& ufid, std::int32_t skinId) {
    HomeFurniture& piece = CreateFurniture(id, ufid, skinId);
    const HomeMapVO& grid = Map(piece.OwnMap()).vo;
    // With `maxX` 20 and `maxY` 9, a piece without a cell goes to (10, 4).
    Place(piece, Cell{x, y} == anywhere ? Cell{grid.maxX / 2, grid.maxY / 2} : Cell{x, y});
    piece.PosZ = z;
    return piece;
}

HomeFurniture& RoomVO::InitFurniture(std::int32_t id, const String& ufid, String& lastFurid, std::int32_t x,
                                     std::int32_t y, std::int32_t skinId) {
    HomeFurniture& piece = CreateFurniture(id, ufid, skinId);
    // A room has one covering of a type and one reception, so the old one goes first. The order
    // matters on both sides: `CreateFurniture` can throw, and must do so while the old piece still
    // stands, and a removal after `Place` would find the new piece by its type and recycle it as
    // well.
    if (piece.IsCovering() || piece.TypeId() == HomeFurniture::ReceptionID) {
        lastFurid = RemoveFurnitureByType(piece.TypeId());
    }
    const Cell cell = Cell{x, y} == anywhere ? CellNearCamera(piece) : Cell{x, y};
    Place(piece, {std::max(cell.x, 0), std::max(cell.y, 0)});
    return piece;
}

void RoomVO::CheckWalFloor() {
    String replaced;
    if (!floorFur) InitFurniture(ca().defaultFloor.id, "", replaced, 0, 0, 0);
    if (!wallFur) InitFurniture(ca().defaultWallPaper.id, "", replaced, 0, 0, 0);
}

void RoomVO::SetFurniture(const TileVO& tile, HomeFurniture& f, bool setGroup) {
    MoveFurniture(f, {tile.x, tile.y}, setGroup);
}

// Unlike the overload that takes a tile and uses its cell as it is, this one first moves the
// wished cell to one that `AllowedCell` accepts.
void RoomVO::SetFurniture(std::int32_t x, std::int32_t y, HomeFurniture& f, bool setGroup) {
    MoveFurniture(f, AllowedCell(f, {x, y}), setGroup);
}

void RoomVO::PutDown(HomeFurniture& f, const TileVO& tile) { MoveFurniture(f, FreeCellNear(f, tile, {}), true); }

void RoomVO::RemoveFurniture(HomeFurniture& f, bool removeGroup) {
    // The group is copied before `f` is recycled, so the loop doesn't depend on what recycling
    // does to `furGroup`.
    const FurnitureList others = removeGroup ? f.furGroup : FurnitureList();
    f.Recycle();
    RecycleFurnitureIf(others, [](const HomeFurniture&) { return true; });
}

// Removes default pieces too but doesn't report their ufid. If several others match, the last
// one's ufid is returned; if none does, the text is empty.
String RoomVO::RemoveFurnitureByType(std::int32_t typeId) {
    String lastUfid = "";
    RecycleFurnitureIf(AllFurniture(), [&](const HomeFurniture& piece) {
        if (piece.TypeId() == typeId && !piece.ca().isDefault) lastUfid = piece.ufid;
        return piece.TypeId() == typeId;
    });
    return lastUfid;
}

void RoomVO::CleanRoom() {
    FurnitureList all = AllFurniture();
    // Carried pieces are in neither furniture list. They are collected first and recycled
    // afterwards, so that nothing changes while the tiles and their characters are being walked.
    ForeachCarried([&](HomeFurniture& piece, const TileVO&) { all.emplace_back(piece); });
    RecycleFurnitureIf(all, [](const HomeFurniture&) { return true; });
}

void RoomVO::CleanRoomWithoutRep() {
    RecycleFurnitureIf(AllFurniture(), [](const HomeFurniture& piece) {
        return piece.ca().beStored && piece.TypeId() != HomeFurniture::ReceptionID;
    });
    ReShowAllHide();
    floorFur = wallFur = nullptr;  // so that `CheckWalFloor` brings the defaults back
}

void RoomVO::ResetPileUpFurnitureShow() {
    const auto isStackable = [](const Ref<HomeFurniture>& piece) { return !piece->ca().pileUpList.empty(); };
    for (const Ref<HomeFurniture>& piece : FurnitureList(floorFurniture)) {
        if (piece->IsPileUp() || !isStackable(piece)) continue;
        FurnitureList stack;
        std::ranges::copy_if(floorFurniture, std::back_inserter(stack), [&](const Ref<HomeFurniture>& other) {
            if (other->PosX != piece->PosX || other->PosY != piece->PosY) return false;
            // The second test lets in a bottom piece that has no `pileUpList` of its own. A table
            // at level 0 on (4, 2) joins the stack if a piece at level 1 on (4, 2) may stand on
            // it.
            return isStackable(other) || Carries(*other, floorFurniture);
        });
        HomeFurniture::JoinByLevel(std::move(stack));
    }
}

void RoomVO::Unlist(const HomeFurniture& f) {
    std::erase(floorFurniture, &f);
    std::erase(wallFurniture, &f);
    // A piece that leaves the lists without being recycled, as when it is only moved, keeps its
    // entries below: it can still be shown again by `ReShowAllHide`, and a covering stays the
    // room's covering.
    if (!f.isRecycled) return;
    std::erase(hideFurniture, &f);
    std::erase(lstDoorAndBay, &f);
    if (floorFur == &f) floorFur = nullptr;
    if (wallFur == &f) wallFur = nullptr;
}

HomeFurniture& RoomVO::CreateFurniture(std::int32_t id, const String& ufid, std::int32_t skinId) const {
    // Whatever can fail comes first, so that no piece is left without a room.
    if (!_floorMap || !model) throw InvalidOperationException("a room must be built before it is furnished");
    if (skinId != 0) GetRecord<HomeFurnitureSkinCA>("HomeFurnitureSkinFactory", skinId);
    HomeFurniture& piece = *Ref(CBus::Instance().GetFactory("HomeFurnitureFactory")->Produce<HomeFurniture>(id));
    piece.ufid = ufid.View();
    piece.SetSkinId(skinId);
    return piece;
}

void RoomVO::Place(HomeFurniture& f, Cell cell) {
    f.GetTran().SetParent(&model->GetTransform());
    f.LoadBuild(cell.x, cell.y, index, this);
    (f.OwnMap() == MapType::floor ? floorFurniture : wallFurniture).emplace_back(f);
    if (f.IsCovering()) (f.IsFloor() ? floorFur : wallFur) = f;
    f.viewPart.modelLayer = modelLayer;
}

// The rest of the stack takes the same cell whatever its own size, so that the stack stays together.
void RoomVO::MoveFurniture(HomeFurniture& f, Cell cell, bool setGroup) {
    // Must come before `Place`, which appends the piece to a list without looking for an earlier
    // entry.
    f.ReleaseContain();
    Place(f, cell);
    if (!setGroup) return;
    // Passing false moves each member alone; members whose groups name each other would otherwise
    // recurse without end.
    for (const Ref<HomeFurniture>& member : f.furGroup) MoveFurniture(*member, cell, false);
}

Cell RoomVO::AllowedCell(const HomeFurniture& f, Cell wished) const {
    const std::int32_t width = f.GetCellX();
    // The last column that keeps the whole piece inside: a piece 4 cells wide in a coach of 30 may
    // start at 26 at most. The piece can then narrow this range by the coach's own rules.
    std::int32_t left = 0, right = ca().CoachX - width;
    f.GetLeftRightClampByRoomCA(ca(), LimitCells(wished.x), left, right);
    std::int32_t x = engine::Clamp(wished.x, left, right);
    for (const BayInfo& bay : ca().bayInfos) {
        // With a bay at offset 10 and a piece 3 wide, starts from 7 to 10 all become 7, while 6
        // and 11 stay. Only the first bay that matches counts. A bay at offset 2 would give -1,
        // which the final clamp turns into 0.
        if (!f.MayStandIn(bay.bayType.id) || x < bay.offsetX - width || x > bay.offsetX) continue;
        x = bay.offsetX - width;  // pushed off the divider, to its left
        break;
    }
    return {std::max(x, 0), std::max(std::min(wished.y, UsableRows(f.OwnMap()) - f.RowsOn(f.OwnMap())), 0)};
}

Cell RoomVO::FreeCellNear(const HomeFurniture& f, const TileVO& tile, const std::vector<Cell>& reserved) const {
    Cell cell = AllowedCell(f, {tile.x, tile.y});
    // The result is ignored on purpose of the return type: when no cell is free, the caller still
    // gets the fallback cell that the search has written.
    GetFurniturePlacePos(f, cell.x, cell.y, reserved);
    return cell;
}

Cell RoomVO::CellNearCamera(const HomeFurniture& f) const {
    const HomeManager& home = Manager();
    const float cameraX = home.cam ? home.cam->GetTransform().LocalPosition().x - GetLocalPosition().x : 0;
    // The camera's x is taken relative to the room, and half the piece's width is subtracted to
    // centre it. At 7.6 with `CellX` 0.5 the cut to 7 gives column 14, and a piece 4 wide starts
    // at 12. Without a camera the column is 0, so the start can be negative before the search;
    // `InitFurniture` clamps what remains.
    Cell cell{WholeCells(std::ceil(std::trunc(cameraX) / home.measures.CellX)) - f.GetCellX() / 2,
              UsableRows(f.OwnMap()) / 2 - f.RowsOn(f.OwnMap()) / 2};
    GetFurniturePlacePos(f, cell.x, cell.y);
    return cell;
}

}  // namespace rail::home
