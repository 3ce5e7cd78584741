#include <cmath>
#include <cstdlib>

#include "base/text/json_writer.h"
#include "base/text/number_text.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "records/home_config_ca.h"

namespace rail::home {

String HomeManager::AddFurniture(std::int32_t roomIdx, std::int32_t id, const String& ufid, bool isCameraMove) {
    HOT_PATCH(HomeManager, AddFurniture, roomIdx, id, ufid, isCameraMove);
    const std::int32_t skinId = Scripts().GetFurnitureSkinId(ufid);
    RoomVO& room = RoomAt(roomIdx);
    String replaced = "";
    HomeFurniture& piece = room.InitFurniture(id, ufid, replaced, -1, -1, skinId);
    RefreshTiles(roomIdx, false);
    SetMoveFurniture(&piece);
    if (!isCameraMove) return replaced;

    const auto prompt = [added = Ref(piece)] {
        if (added && !added->isRecycled && !added->IsShell()) added->ReportSelected();
    };
    const float roomX = room.GetLocalPosition().x;
    const std::int32_t cameraColumn = WholeCells(std::ceil((cam->GetTransform().LocalPosition().x - roomX) / CellX));
    if (std::abs(cameraColumn - piece.PosX) >= camMoveLimitCellFurPlace) {
        HomeCameraMoveXTween({roomX + static_cast<float>(piece.PosX) * CellX, 0, 0},
                             static_cast<float>(Config().furPlaceCamMoveTime), prompt);
    } else {
        prompt();
    }
    return replaced;
}

void HomeManager::UpGradeFurniture(std::int32_t roomIdx, const String& ufid, std::int32_t id) {
    HOT_PATCH(HomeManager, UpGradeFurniture, roomIdx, ufid, id);
    HomeFurniture* old = FindForEditing(roomIdx, ufid);
    if (old == nullptr) return;
    RoomVO& room = old->Room();
    FurnitureList stack = old->furGroup;
    stack.emplace_back(room.FirstInitFurniture(id, old->PosX, old->PosY, old->PosZ, ufid, 0));
    for (const Ref<HomeFurniture>& piece : stack) piece->ClearFurGroup();
    room.RemoveFurniture(*old, false);
    HomeFurniture::JoinByLevel(std::move(stack));
}

bool HomeManager::ChangeFurnitureSkin(std::int32_t roomIdx, const String& ufid, std::int32_t skinId) {
    HOT_PATCH(HomeManager, ChangeFurnitureSkin, roomIdx, ufid, skinId);
    HomeFurniture* piece = FindForEditing(roomIdx, ufid);
    if (piece != nullptr) piece->SetSkinId(skinId);
    return piece != nullptr;
}

String HomeManager::RemoveSelectFurniture(std::int32_t roomIdx) {
    HOT_PATCH(HomeManager, RemoveSelectFurniture, roomIdx);
    HomeFurniture* selected = selectFurniture();
    if (selected == nullptr) return "";
    FurnitureList removed = selected->furGroup;
    removed.emplace_back(selected);
    RoomAt(roomIdx).RemoveFurniture(*selected, true);
    RefreshAfterRemoval(roomIdx);

    JsonWriter json;
    json.BeginObject();
    for (std::size_t i = 0; i < removed.size(); ++i) {
        json.Key(rail::ToText(i + 1));
        json.WriteString(removed[i]->ufid);
    }
    json.EndObject();
    return json.Take();
}

String HomeManager::RemoveSelectFurnitureTop(std::int32_t roomIdx) {
    HOT_PATCH(HomeManager, RemoveSelectFurnitureTop, roomIdx);
    RoomVO& room = RoomAt(roomIdx);
    HomeFurniture* top = TakeTopOfSelection();
    if (top == nullptr) return "";
    room.RemoveFurniture(*top, false);
    RefreshAfterRemoval(roomIdx);
    return top->ufid;
}

String HomeManager::SplitSelectFurnitureTop(std::int32_t roomIdx) {
    HOT_PATCH(HomeManager, SplitSelectFurnitureTop, roomIdx);
    HomeFurniture* top = TakeTopOfSelection();
    if (top == nullptr) return "";
    top->SetPileUpLayer(nullptr, false);
    RefreshTiles(roomIdx, false);
    return top->ufid;
}

String HomeManager::RemoveSelectFurnitureByType(std::int32_t roomIdx, std::int32_t type) {
    HOT_PATCH(HomeManager, RemoveSelectFurnitureByType, roomIdx, type);
    String removed = RoomAt(roomIdx).RemoveFurnitureByType(type);
    RefreshAfterRemoval(roomIdx);
    return removed;
}

std::int32_t HomeManager::RemoveFloor(std::int32_t roomIdx) {
    HOT_PATCH(HomeManager, RemoveFloor, roomIdx);
    return RemoveCovering(RoomAt(roomIdx), RoomAt(roomIdx).floorFur.Get());
}

std::int32_t HomeManager::RemoveWallParper(std::int32_t roomIdx) {
    HOT_PATCH(HomeManager, RemoveWallParper, roomIdx);
    return RemoveCovering(RoomAt(roomIdx), RoomAt(roomIdx).wallFur.Get());
}

void HomeManager::CleanRoom(std::int32_t idx) {
    HOT_PATCH(HomeManager, CleanRoom, idx);
    ReleaseMoveFurniture();
    RoomAt(idx).CleanRoom();
    RefreshAfterRemoval(idx);
}

void HomeManager::CleanRoomWithoutRep(std::int32_t idx) {
    HOT_PATCH(HomeManager, CleanRoomWithoutRep, idx);
    ReleaseMoveFurniture();
    RoomAt(idx).CleanRoomWithoutRep();
    RefreshAfterRemoval(idx);
}

HomeFurniture* HomeManager::FindForEditing(std::int32_t roomIdx, const String& ufid) const {
    HomeFurniture* piece = RoomAt(roomIdx == -1 ? GetCamRoomIndex() : roomIdx).GetFurniture(ufid);
    return piece != nullptr ? piece : GetFurnitureByUfid(ufid);
}

// Returns the top piece of the selected stack, and leaves the selection on the rest.
HomeFurniture* HomeManager::TakeTopOfSelection() {
    HomeFurniture* selected = selectFurniture();
    if (selected == nullptr) return nullptr;
    HomeFurniture& top = selected->GetHighestFurniture();
    if (&top == selected && top.IsPileUp()) SetSelectFurniture(top.furGroup.back().Get());
    return &top;
}

std::int32_t HomeManager::RemoveCovering(RoomVO& room, const HomeFurniture* covering) {
    if (covering == nullptr) return 0;
    room.RemoveFurnitureByType(covering->TypeId());
    room.CheckWalFloor();
    return covering->ca().id;
}

void HomeManager::RefreshAfterRemoval(std::int32_t roomIdx) {
    RoomAt(roomIdx).CheckWalFloor();
    RefreshTiles(roomIdx, false);
    if (_selectFurniture && _selectFurniture->isRecycled) ReleaseSelectFurniture();
}

}  // namespace rail::home
