/*
 * Switches the home into and out of design mode, and controls which grid and furniture are visible
 * meanwhile. DesignMode locks one room, and `lockRoomIndex` then decides which room the grid
 * functions work on; without a valid index they do nothing. Selecting a piece shows the grid it
 * belongs to, and clearing the selection hides both grids except for tiles in error.
 */
#include "engine/log/log.h"
#include "home/design/room_editor.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_part.h"

namespace rail::home {

using engine::GameObject;

namespace {

void ShowAllButCoverings(const FurnitureList& pieces, bool isShown) {
    // Loops over a copy, so the loop stays valid even if SetActive changes the room's list.
    for (const Ref<HomeFurniture>& piece : FurnitureList(pieces)) {
        if (!piece->IsCovering()) piece->SetActive(isShown);
    }
}

}  // namespace

void RoomEditor::Clear() {
    _selectFurniture = nullptr;
    // An index of -1 fails the range check in LockedRoom, which then reports no room.
    lockRoomIndex = -1;
}

std::int32_t RoomEditor::DesignMode() {
    HOT_PATCH_HOME(editor, DesignMode);
    if (_home.homeMode == HomeMode::FocusMode) _home.cameraModes.LeaveMode();
    lockRoomIndex = _home.cameraModes.LockRoomSide(true, _home.measures.HomeDesignFloorCameraPosZ);
    // RefreshTiles does nothing in other modes, so grids can be checked and painted only from here
    // on.
    _home.homeMode = HomeMode::DesignMode;
    _home.cameraModes.SwitchCameraType("Floor", {.needTween = true, .fitX = true});
    _home.RoomAt(lockRoomIndex).HideAllTip();
    return lockRoomIndex;
}

void RoomEditor::FreeMode() {
    HOT_PATCH_HOME(editor, FreeMode);
    if (_home.homeMode == HomeMode::FocusMode) _home.cameraModes.LeaveMode();
    // The selection and grids are cleared while `lockRoomIndex` still names the edited room;
    // HideGrid could not find it afterwards.
    ReleaseSelectFurniture();
    HideFloorGrid();
    HideWallGrid();
    _home.homeMode = HomeMode::TrainInnerMode;
    _home.cameraModes.SwitchCameraType("TrainInner");
    // Has to come before the next line, which replaces the index that LockedRoom uses.
    if (RoomVO* room = LockedRoom()) room->ShowAllTip();
    lockRoomIndex = _home.cameraModes.LockRoomSide(false, _home.measures.HomeCameraPosZ);
    // Brings back pieces in every room, in case the floor or wall furniture was hidden during
    // editing.
    FloorFuniture(true);
    WallFurniture(true);
}

void RoomEditor::ShowFloorGrid() { ShowGrid(MapType::floor); }
void RoomEditor::ShowWallGrid() { ShowGrid(MapType::wall); }
void RoomEditor::HideFloorGrid(bool isShowError) { HideGrid(MapType::floor, isShowError); }
void RoomEditor::HideWallGrid(bool isShowError) { HideGrid(MapType::wall, isShowError); }

void RoomEditor::HideAll() {
    HideFloorGrid(true);
    HideWallGrid(true);
}

void RoomEditor::FloorFuniture(bool sta) {
    for (const Shared<RoomVO>& room : _home.rooms) ShowAllButCoverings(room->floorFurniture, sta);
}

void RoomEditor::WallFurniture(bool sta) {
    for (const Shared<RoomVO>& room : _home.rooms) ShowAllButCoverings(room->wallFurniture, sta);
}

HomeFurniture* RoomEditor::selectFurniture() const {
    // A recycled piece counts as no selection, even though the reference still points to it.
    return _selectFurniture && !_selectFurniture->isRecycled ? _selectFurniture.Get() : nullptr;
}

void RoomEditor::SetSelectFurniture(HomeFurniture* fur) {
    _selectFurniture = fur;
    fur == nullptr ? HideAll() : ShowGrid(fur->OwnMap());
}

bool RoomEditor::CheckReception() const { return LockedRoom() != nullptr && LockedRoom()->GetReception() != nullptr; }

bool RoomEditor::SetReception(std::int32_t, std::int32_t, std::int32_t) const {
    if (LockedRoom() == nullptr || CheckReception()) return false;
    engine::Log::Error("SetReception");
    return true;
}

HomeFurniture* RoomEditor::FindFurnitureByView(const GameObject* view) const {
    return LockedRoom() == nullptr ? nullptr : LockedRoom()->FindFurnitureByView(view);
}

RoomVO* RoomEditor::LockedRoom() const {
    return lockRoomIndex >= 0 && lockRoomIndex < _home.RoomCount() ? &_home.RoomAt(lockRoomIndex) : nullptr;
}

void RoomEditor::ShowGrid(MapType type) {
    RoomVO* room = LockedRoom();
    if (room == nullptr) return;
    RefreshTiles(lockRoomIndex, type == MapType::wall);  // first, because it may have to build the views
    for (TileVO& tile : room->Map(type).vo.Tiles()) tile.SetSpriteRenderActive(true);
}

void RoomEditor::HideGrid(MapType type, bool isShowError) {
    RoomVO* room = LockedRoom();
    if (room == nullptr) return;
    // Tiles in error stay visible on request, going by the last refresh; nothing is checked again
    // here.
    for (TileVO& tile : room->Map(type).vo.Tiles()) tile.SetSpriteRenderActive(isShowError && tile.isError);
}

}  // namespace rail::home
