#include <algorithm>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/platform/screen.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail::home {

using engine::GameObject;
using engine::Vector3;

namespace {

HomeFurniture* UnlessRemoved(const Ref<HomeFurniture>& piece) {
    return piece && !piece->isRecycled ? piece.Get() : nullptr;
}

void ShowAllButCoverings(const FurnitureList& pieces, bool isShown) {
    for (const Ref<HomeFurniture>& piece : FurnitureList(pieces)) {
        if (!piece->IsCovering()) piece->SetActive(isShown);
    }
}

}  // namespace

std::int32_t HomeManager::DesignMode() {
    HOT_PATCH(HomeManager, DesignMode);
    if (homeMode == HomeMode::FocusMode) LeaveMode();
    lockRoomIndex = LockRoomSide(true, HomeDesignFloorCameraPosZ);
    homeMode = HomeMode::DesignMode;
    SetCameraType("Floor", true, true);
    RoomAt(lockRoomIndex).HideAllTip();
    return lockRoomIndex;
}

void HomeManager::FreeMode() {
    HOT_PATCH(HomeManager, FreeMode);
    if (homeMode == HomeMode::FocusMode) LeaveMode();
    ReleaseSelectFurniture();
    HideFloorGrid(false);
    HideWallGrid(false);
    homeMode = HomeMode::TrainInnerMode;
    SetCameraType("TrainInner", false, false);
    if (RoomVO* room = LockedRoom()) room->ShowAllTip();
    lockRoomIndex = LockRoomSide(false, HomeCameraPosZ);
    FloorFuniture(true);
    WallFurniture(true);
}

void HomeManager::ShowFloorGrid() { ShowGrid(MapType::floor); }
void HomeManager::ShowWallGrid() { ShowGrid(MapType::wall); }
void HomeManager::HideFloorGrid(bool isShowError) { HideGrid(MapType::floor, isShowError); }
void HomeManager::HideWallGrid(bool isShowError) { HideGrid(MapType::wall, isShowError); }

void HomeManager::HideAll() {
    HideFloorGrid(true);
    HideWallGrid(true);
}

void HomeManager::FloorFuniture(bool sta) {
    for (const Shared<RoomVO>& room : rooms) ShowAllButCoverings(room->floorFurniture, sta);
}

void HomeManager::WallFurniture(bool sta) {
    for (const Shared<RoomVO>& room : rooms) ShowAllButCoverings(room->wallFurniture, sta);
}

HomeFurniture* HomeManager::selectFurniture() const { return UnlessRemoved(_selectFurniture); }

void HomeManager::SetSelectFurniture(HomeFurniture* fur) {
    _selectFurniture = fur;
    fur == nullptr ? HideAll() : ShowGrid(fur->OwnMap());
}

HomeFurniture* HomeManager::moveFurniture() const { return UnlessRemoved(_moveFurniture); }

void HomeManager::SetMoveFurniture(HomeFurniture* fur) {
    _moveFurniture = fur;
    isPressedOn = false;
    if (fur == nullptr) return;
    lastSelectFurniturePos = {fur->PosX, fur->PosY};
    isFloor = fur->OwnMap() == MapType::floor;
    SetSelectFurniture(fur);
    HideGrid(isFloor ? MapType::wall : MapType::floor, true);
}

void HomeManager::SetMoveCharacter(Occupant* character) {
    _moveCharacter = character;
    if (const TileVO* tile = character == nullptr ? nullptr : character->curTile()) {
        _lastSelectCharacterPos = {tile->x, tile->y};
    }
}

void HomeManager::SetFurniturePosOffset(HomeFurniture& fur, Vector3 offset) {
    HOT_PATCH(HomeManager, SetFurniturePosOffset, fur, offset);
    // Dragging a floor piece up moves it back, towards the wall.
    const float rows = fur.OwnMap() == MapType::floor ? -offset.y / yChangeZFurniture / CellZ : offset.y / CellY;
    RoomAt(lockRoomIndex)
        .SetFurniture(lastSelectFurniturePos.x + WholeCells(offset.x / CellX),
                      lastSelectFurniturePos.y + WholeCells(rows), fur, true);
    RefreshTiles(lockRoomIndex, true);
}

void HomeManager::SetCharacterPosOffset(Occupant& character, Vector3 offset, float originY) {
    HOT_PATCH(HomeManager, SetCharacterPosOffset, character, offset, originY);
    if (character.curTile() == nullptr) return;
    RoomAt(character.curTile()->roomIdx)
        .SetCharacter(_lastSelectCharacterPos.x + WholeCells(offset.x / CellX),
                      _lastSelectCharacterPos.y - WholeCells((offset.y - originY) / YChangeZ), character);
}

void HomeManager::ResetSelectFurniturePos(std::int32_t roomIdx) {
    HOT_PATCH(HomeManager, ResetSelectFurniturePos, roomIdx);
    HomeFurniture* selected = selectFurniture();
    if (selected == nullptr) return;
    RoomAt(roomIdx).SetFurniture(lastSelectFurniturePos.x, lastSelectFurniturePos.y, *selected, true);
    RefreshTiles(roomIdx, false);
}

void HomeManager::InstantiateTempPileUpObj(HomeFurniture& fur, HomeFurniture& toFur) {
    HOT_PATCH(HomeManager, InstantiateTempPileUpObj, fur, toFur);
    DestoryTempPileUpObj();
    const HomeFurniture& top = toFur.GetHighestFurniture();
    Vector3 position = top.view->GetTransform().Position();
    position.y += top.BoxBounds().Size().y + static_cast<float>(toFur.skinCA().pileUpOffsetZ) -
                  fur.GetLowestFurniture().GetBaseHeight();

    tempPileUpObj = GameObject::Create("TempPileUpObj");
    engine::Transform& preview = tempPileUpObj->GetTransform();
    preview.SetParent(toFur.GetTran().Parent());
    preview.SetLocalPosition(toFur.GetTran().LocalPosition());
    for (const Ref<HomeFurniture>& piece : fur.WholeStack()) {
        engine::Transform& copy = GameObject::Instantiate(*piece->container, &preview).GetTransform();
        copy.SetPosition(position);
        if (const engine::Transform* base = copy.Find("BaseView")) base->Owner().SetActive(false);
    }
    for (auto* collider : tempPileUpObj->GetComponentsInChildren<engine::BoxCollider>()) collider->SetEnabled(false);
}

void HomeManager::DestoryTempPileUpObj() { GameObject::DestroyImmediate(tempPileUpObj.Get()); }

bool HomeManager::CheckReception() const { return LockedRoom() != nullptr && LockedRoom()->GetReception() != nullptr; }

bool HomeManager::SetReception(std::int32_t, std::int32_t, std::int32_t) const {
    if (LockedRoom() == nullptr || CheckReception()) return false;
    engine::Log::Error("SetReception");
    return true;
}

HomeFurniture* HomeManager::FindFurnitureByView(const GameObject* view) const {
    return LockedRoom() == nullptr ? nullptr : LockedRoom()->FindFurnitureByView(view);
}

engine::Vector2 HomeManager::GetUIPosition(Vector3 pos) const {
    engine::Vector2 screen = ToVector2(cam->Lens().WorldToScreenPoint(pos));
    screen.x = engine::Clamp(screen.x, 0.0f, static_cast<float>(engine::Screen::Get().resolution.width));
    auto& panels = CBus::Instance().Get<ui::UIManager>();
    if (!panels.uiCanvas) panels.GetCanvas();
    const auto* canvas = panels.uiCanvas ? panels.uiCanvas->GetComponent<engine::RectTransform>() : nullptr;
    if (canvas == nullptr) throw InvalidOperationException("the scene has no canvas to place a prompt on");
    return ScreenToLocal(*canvas, screen, cam->HomeUICamera.Get()).value_or(engine::Vector2());
}

RoomVO* HomeManager::LockedRoom() const {
    return lockRoomIndex >= 0 && lockRoomIndex < RoomCount() ? &RoomAt(lockRoomIndex) : nullptr;
}

void HomeManager::ShowGrid(MapType type) {
    RoomVO* room = LockedRoom();
    if (room == nullptr) return;
    RefreshTiles(lockRoomIndex, type == MapType::wall);  // first, because it may have to build the views
    for (TileVO& tile : room->Map(type).vo.Tiles()) tile.SetSpriteRenderActive(true);
}

void HomeManager::HideGrid(MapType type, bool isShowError) {
    RoomVO* room = LockedRoom();
    if (room == nullptr) return;
    for (TileVO& tile : room->Map(type).vo.Tiles()) tile.SetSpriteRenderActive(isShowError && tile.isError);
}

}  // namespace rail::home
