/*
 * Registers the tile, grid and room types of the home with a `ClassRegistry`, so that scripts can
 * reach their members under the given names. `DescribeRooms` is the way in: it adds two
 * enumerations and some small types itself, then runs one helper for each larger class. Many
 * entries bind a C++ member directly. Where the C++ signature doesn't suit scripts, a lambda or a
 * small free function stands between, above all for operations that write to reference parameters,
 * whose new values come back in a tuple. The functions keep no state of their own between calls.
 */
#include "base/registry/class_builder.h"
#include "base/registry/results.h"
#include "home/describe.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/room.h"
#include "records/coach_ca.h"

namespace rail::home {

namespace {

// Scripts can write just the two flags `isTarget` and `isError` as fields; the indices, positions
// and sprite are bound as read-only, so a script changes a tile's look through the `Show` and
// `SetSpriteRender` methods. The braces after `isEmpty` hold a default argument, which lets a
// script call it with none.
void DescribeTile(ClassRegistry& classes) {
    using C = TileVO;
    classes.Add<C>("TileVO")
        .ReadOnlyField("x", &C::x)
        .ReadOnlyField("y", &C::y)
        .ReadOnlyField("roomIdx", &C::roomIdx)
        .ReadOnlyField("viewIdx", &C::viewIdx)
        .ReadOnlyField("tileType", &C::tileType)
        .ReadOnlyField("localPosition", &C::localPosition)
        .ReadOnlyField("position", &C::position)
        .ReadOnlyField("centerPosition", &C::centerPosition)
        .ReadOnlyField("homeCharacter", &C::homeCharacter)
        .ReadOnlyField("spriteRender", &C::spriteRender)
        .Field("isTarget", &C::isTarget)
        .Field("isError", &C::isError)
        .Property("homeFurniture", &C::homeFurniture)
        .Property("fCost", &C::fCost)
        .Method("isEmpty", &C::isEmpty, {""})
        .Method("ResetShow", &C::ResetShow)
        .Method("SelectShow", &C::SelectShow)
        .Method("ErrorShow", &C::ErrorShow)
        .Method("SetSpriteRender", &C::SetSpriteRender)
        .Method("SetSpriteRenderActive", &C::SetSpriteRenderActive)
        .Method("IsSpriteRenderActive", &C::IsSpriteRenderActive);
}

// Binds the tile grid itself, without the view that `HomeMap` adds. `maxX`, `maxY` and `mapType`
// are read-only here, whereas `safeLevel` and `master` can be set from scripts.
void DescribeGridTiles(ClassRegistry& classes) {
    using C = HomeMapVO;
    classes.Add<C>("HomeMapVO")
        .ReadOnlyField("maxX", &C::maxX)
        .ReadOnlyField("maxY", &C::maxY)
        .ReadOnlyField("mapType", &C::mapType)
        .Field("safeLevel", &C::safeLevel)
        .Field("master", &C::master)
        .Method("GetTileVO", &C::GetTileVO)
        .Method("IsWalkable", &C::IsWalkable)
        .Method(
            "GetNeighbours",
            +[](C& map, const TileVO& node) {
                // `Neighbours` is a C++ range, so its elements are copied into a plain vector for
                // scripts. Just the pointers are copied: a script gets the map's tiles themselves,
                // and a change to one of them is seen by the grid.
                const Neighbours found = map.GetNeighbours(node);
                return std::vector<TileVO*>(found.begin(), found.end());
            })
        .Method("CanTilePass", &C::CanTilePass)
        .Method("GetNodeFromIndex", &C::GetNodeFromIndex);
}

// Operations that change their arguments return the new values to scripts as further results.

// Also returns the first taken tile.
std::tuple<bool, int, int> IsRangeEmptyForScript(HomeMap& map, int x, int y, int xLength, int yLength,
                                                 std::string_view layer) {
    // `x` and `y` are this function's own copies, and the call overwrites them through references.
    // They must therefore be read after it. If a script asks about 2 x 1 tiles from (3, 4) and the
    // second one is taken, it gets false, 4, 4, while the variables it passed stay as they were.
    const bool isEmpty = map.IsTileRangeEmpty(x, y, xLength, yLength, layer);
    return {isEmpty, x, y};
}

// The look is a template argument, so each instantiation is a separate function that takes only
// the map and `isWall`. That is how three script methods share one body without a script having to
// know `TileLook`.
template <TileLook look>
Shared<engine::Sprite> LookOfGrid(HomeMap& map, bool isWall) {
    return map.GetLook(look, isWall);
}

void DescribeGrid(ClassRegistry& classes) {
    using C = HomeMap;
    // `owner` and `vo` are handed out as pointers to the live objects, not as copies. The getter
    // sees a const map, so the cast on `vo` is what lets scripts write its `safeLevel` and
    // `master`; without it the pointer would be to a const grid.
    classes.Add<C>("oriv.home.HomeMap")
        .Property(
            "owner", +[](const C& map) { return &map.owner; })
        .Property(
            "vo", +[](const C& map) { return const_cast<HomeMapVO*>(&map.vo); })
        .Method("GetTileVO", &C::GetTileVO)
        .Method("GetTileVOFromVector2", &C::GetTileVOFromVector2)
        .Method("ForechTiles", &C::ForechTiles)
        .Method("IsTileError", &C::IsTileError)
        .Method("GetEmptyTiles", &C::GetEmptyTiles)
        .Method("GetEmptyTileIdx", &C::GetEmptyTileIdx)
        .Method("GetEmptyTile", &C::GetEmptyTile)
        .Method("InitView", &C::InitView, {nullptr})
        .Method("ClearView", &C::ClearView)
        .Method("IsTileRangeEmpty", IsRangeEmptyForScript)
        .Method("GetResetImg", LookOfGrid<TileLook::Reset>)
        .Method("GetSelectImg", LookOfGrid<TileLook::Select>)
        .Method("GetErrorImg", LookOfGrid<TileLook::Error>);
}

// Also returns the ufid of the piece that the new one has replaced.
std::tuple<Ref<HomeFurniture>, String> InitFurnitureFromScript(RoomVO& room, int id, const String& ufid,
                                                               String lastFurid, int x, int y, int skinId) {
    // `lastFurid` goes in as well as out. `InitFurniture` assigns it only for a covering or a
    // reception, so for another piece the script gets back the text it passed. When a covering
    // replaces one with ufid "7", the result is "7"; when it replaces a default one, the result is
    // empty.
    HomeFurniture& made = room.InitFurniture(id, ufid, lastFurid, x, y, skinId);
    return {made, lastFurid};
}

// Also returns the free cell, or else the start of the best compartment.
std::tuple<bool, int, int> PlacePosForScript(RoomVO& room, const HomeFurniture& piece, int x, int y) {
    // The cell passed in is the wished one, and the call moves these local copies. A script must
    // look at the flag before it uses the cell, because a cell comes back in both cases.
    const bool isFree = room.GetFurniturePlacePos(piece, x, y);
    return {isFree, x, y};
}

// `LoadBuilds` and `SetFurniture` are each registered twice under one name, and the casts pick the
// overload, since the bare member name would be ambiguous. The two `LoadBuilds` differ in effect:
// the text one checks all records first and ends with `CheckWalFloor`, while the template one does
// neither. The overload that takes a `RoomLayout` isn't offered to scripts.
void DescribeRoom(ClassRegistry& classes) {
    using C = RoomVO;
    // The furniture lists and the two covering pointers are read-only fields, because `Place` and
    // `Unlist` have to keep them in step with each other. `modelLayer` is writable, and `Place`
    // copies its value to a piece at the moment it is placed.
    classes.Add<C>("oriv.home.RoomVO")
        .Constructor<std::int32_t>({0})
        .ReadOnlyField("index", &C::index)
        .ReadOnlyField("viewIndex", &C::viewIndex)
        .ReadOnlyField("templateID", &C::templateID)
        .ReadOnlyField("model", &C::model)
        .ReadOnlyField("leftPos", &C::leftPos)
        .ReadOnlyField("rightPos", &C::rightPos)
        .ReadOnlyField("floorFurniture", &C::floorFurniture)
        .ReadOnlyField("wallFurniture", &C::wallFurniture)
        .ReadOnlyField("hideFurniture", &C::hideFurniture)
        .ReadOnlyField("lstDoorAndBay", &C::lstDoorAndBay)
        .ReadOnlyField("floorFur", &C::floorFur)
        .ReadOnlyField("wallFur", &C::wallFur)
        .Field("coachLen", &C::coachLen)
        .Field("layer", &C::layer)
        .Field("modelLayer", &C::modelLayer)
        .Field("go_roomLinkbg", &C::go_roomLinkbg)
        .Property("ca", &C::ca)
        .Property("floorMap", &C::floorMap)
        .Property("wallMap", &C::wallMap)
        .Method("SetHomeManager", &C::SetHomeManager)
        .Method("SetDefaultParent", &C::SetDefaultParent)
        .Method("Init", &C::Init, {true})
        .Method("InitView", &C::InitView, {nullptr})
        .Method("InitLayer", &C::InitLayer)
        .Method("Destroy", &C::Destroy)
        .Method("GetSize", &C::GetSize)
        .Method("GetLimitFloorYInDesign", &C::GetLimitFloorYInDesign)
        .Method("GetLocalPosition", &C::GetLocalPosition)
        .Method("SetLocalPosition", &C::SetLocalPosition)
        .Method("ShowLeftDoor", &C::ShowLeftDoor)
        .Method("ShowRightDoor", &C::ShowRightDoor)
        .Method("AddTag", &C::AddTag)
        .Method("FindTag", &C::FindTag)
        .Method("DeleteTag", &C::DeleteTag)
        .Method("GetTags", &C::GetTags)
        .Method("SetCharacter", &C::SetCharacter)
        .Method("GetCharacterCount", &C::GetCharacterCount)
        .Method("LoadBuilds", static_cast<void (C::*)(std::string_view)>(&C::LoadBuilds))
        .Method("LoadBuilds", static_cast<void (C::*)(std::int32_t)>(&C::LoadBuilds))
        .Method(
            "SaveBuilds", +[](C&) {})  // scripts save with `GetRoomJson`
        .Method("InitFurniture", InitFurnitureFromScript)
        .Method("SetFurniture", static_cast<void (C::*)(const TileVO&, HomeFurniture&, bool)>(&C::SetFurniture))
        .Method("SetFurniture", static_cast<void (C::*)(int, int, HomeFurniture&, bool)>(&C::SetFurniture))
        .Method("GetFurniturePlacePos", PlacePosForScript)
        .Method("FirstInitFurniture", &C::FirstInitFurniture)
        .Method("CheckWalFloor", &C::CheckWalFloor)
        .Method("RemoveFurniture", &C::RemoveFurniture, {false})
        .Method("RemoveFurnitureByType", &C::RemoveFurnitureByType)
        .Method("CleanRoom", &C::CleanRoom)
        .Method("CleanRoomWithoutRep", &C::CleanRoomWithoutRep)
        .Method("ResetPileUpFurnitureShow", &C::ResetPileUpFurnitureShow)
        .Method("GetReception", &C::GetReception)
        .Method("GetRandomFurniture", &C::GetRandomFurniture)
        .Method("FindFurnitureByType", &C::FindFurnitureByType)
        .Method("GetFurniture", &C::GetFurniture)
        .Method("FindFurnitureByView", &C::FindFurnitureByView)
        .Method("GetFurnitureByCaId", &C::GetFurnitureByCaId)
        .Method("HideAllFurniture", &C::HideAllFurniture)
        .Method("ReShowAllHide", &C::ReShowAllHide)
        .Method("HideAllTip", &C::HideAllTip)
        .Method("ShowAllTip", &C::ShowAllTip)
        .Method("HideFurnitureCollider", &C::HideFurnitureCollider)
        .Method("HideAllFurnitureCollider", &C::HideAllFurnitureCollider)
        .Method("CalcBoxCollider", &C::CalcBoxCollider)
        .Method("GetEmptySideTile", &C::GetEmptySideTile)
        .Method("GetOutTile", &C::GetOutTile)
        .Method("GetRandomTile", &C::GetRandomTile)
        .Method("GetEmptyAroundTile", &C::GetEmptyAroundTile)
        .Method("GetEmptySizeTile", &C::GetEmptySizeTile)
        .Method("GetNearTile", &C::GetNearTile)
        .Method("GetEmptyTilesCount", &C::GetEmptyTilesCount);
}

}  // namespace

void DescribeRooms(ClassRegistry& classes) {
    // The map type also decides where a piece is listed: `Place` puts a piece whose own map is
    // `floor` in `floorFurniture`, and any other in `wallFurniture`.
    classes.AddEnumeration<MapType>("MapType", {{"floor", MapType::floor}, {"wall", MapType::wall}});
    classes.AddEnumeration<TileType>("TileType", {{"ground", TileType::ground}, {"wall", TileType::wall}});
    classes.Add<Cell>("HomeCell").Field("x", &Cell::x).Field("y", &Cell::y);
    // This is the element type of a tile's `homeCharacter` list. The furniture that an occupant
    // carries isn't among the fields bound here; C++ code reaches it through `ForeachCarried`.
    classes.Add<Occupant, Product>("HomeOccupant")
        .Field("TempOldTile", &Occupant::TempOldTile)
        .Field("safeFurniture1", &Occupant::safeFurniture1)
        .Field("safeFurniture2", &Occupant::safeFurniture2);
    classes.Add<FurnitureCreature, Product>("FurnitureCreature").Field("Index", &FurnitureCreature::Index);
    DescribeTile(classes);
    DescribeGridTiles(classes);
    DescribeGrid(classes);
    DescribeRoom(classes);
}

}  // namespace rail::home
