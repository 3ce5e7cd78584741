/*
 * Carries out the player's edits to a room: adding, upgrading, reskinning, splitting and removing
 * furniture. Most edits change the room first and then call RefreshTiles so that conflict marks
 * match the new layout. Removals go through RefreshAfterRemoval or RemoveCovering, which also call
 * CheckWalFloor. Several functions return the ids of what was removed or replaced, and an empty
 * string or 0 when there was nothing to act on.
 */
#include <cmath>
#include <cstdlib>

#include "base/text/json_writer.h"
#include "base/text/number_text.h"
#include "core/lua/lua_manager.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_part.h"
#include "records/home_config_ca.h"

namespace rail::home {

String RoomEditor::AddFurniture(std::int32_t roomIdx, std::int32_t id, const String& ufid, bool isCameraMove) {
    HOT_PATCH_HOME(editor, AddFurniture, roomIdx, id, ufid, isCameraMove);
    const std::int32_t skinId = _home.Scripts().GetFurnitureSkinId(ufid);
    RoomVO& room = _home.RoomAt(roomIdx);
    String replaced = "";
    // InitFurniture receives `replaced` to fill in, and the caller gets it back as the result.
    HomeFurniture& piece = room.InitFurniture(id, ufid, replaced, -1, -1, skinId);
    RefreshTiles(roomIdx);
    // A new piece starts out as the dragged one, which also selects it and shows its grid.
    _home.drag.SetMoveFurniture(&piece);
    if (!isCameraMove) return replaced;

    // May run only after the camera has finished moving, by which time the piece could be gone or
    // recycled, hence the checks.
    const auto prompt = [added = Ref(piece)] {
        if (added && !added->isRecycled && !added->IsShell()) added->ReportSelected();
    };
    const float roomX = room.GetLocalPosition().x;
    const std::int32_t cameraColumn =
        WholeCells(std::ceil((_home.cam->GetTransform().LocalPosition().x - roomX) / _home.measures.CellX));
    // Moves the camera only if the piece is far enough away. With the room at 10, the camera at
    // 14.2 and cells 1 wide, the camera column is 5; a piece in column 9 is 4 away, so a limit of
    // 4 or less starts the move.
    if (std::abs(cameraColumn - piece.PosX) >= _home.measures.camMoveLimitCellFurPlace) {
        _home.cameraModes.HomeCameraMoveXTween({roomX + static_cast<float>(piece.PosX) * _home.measures.CellX, 0, 0},
                                               static_cast<float>(_home.Config().furPlaceCamMoveTime), prompt);
    } else {
        prompt();
    }
    return replaced;
}

void RoomEditor::UpGradeFurniture(std::int32_t roomIdx, const String& ufid, std::int32_t id) {
    HOT_PATCH_HOME(editor, UpGradeFurniture, roomIdx, ufid, id);
    HomeFurniture* old = FindForEditing(roomIdx, ufid);
    if (old == nullptr) return;
    // Taken from the piece and not from `roomIdx`, because FindForEditing may have found it in
    // another room.
    RoomVO& room = old->Room();
    FurnitureList stack = old->furGroup;
    // The new piece takes over the old one's cell and `ufid`, so the upgrade keeps its identity.
    stack.emplace_back(room.FirstInitFurniture(id, old->PosX, old->PosY, old->PosZ, ufid, 0));
    // Unlinks the others before the old piece is removed; JoinByLevel then builds the stack again
    // with the new piece in it.
    for (const Ref<HomeFurniture>& piece : stack) piece->ClearFurGroup();
    room.RemoveFurniture(*old);
    HomeFurniture::JoinByLevel(std::move(stack));
}

bool RoomEditor::ChangeFurnitureSkin(std::int32_t roomIdx, const String& ufid, std::int32_t skinId) {
    HOT_PATCH_HOME(editor, ChangeFurnitureSkin, roomIdx, ufid, skinId);
    HomeFurniture* piece = FindForEditing(roomIdx, ufid);
    if (piece != nullptr) piece->SetSkinId(skinId);
    return piece != nullptr;
}

String RoomEditor::RemoveSelectFurniture(std::int32_t roomIdx) {
    HOT_PATCH_HOME(editor, RemoveSelectFurniture, roomIdx);
    HomeFurniture* selected = selectFurniture();
    if (selected == nullptr) return "";
    // Copied before the removal, since the result has to name the whole stack. `furGroup` holds
    // the other pieces, so the selected one is added last.
    FurnitureList removed = selected->furGroup;
    removed.emplace_back(selected);
    _home.RoomAt(roomIdx).RemoveFurniture(*selected, true);
    RefreshAfterRemoval(roomIdx);

    JsonWriter json;
    json.BeginObject();
    for (std::size_t i = 0; i < removed.size(); ++i) {
        // Keys count from 1, so two pieces give {"1":"a","2":"b"} with the selected piece as "2".
        json.Key(rail::ToText(i + 1));
        json.WriteString(removed[i]->ufid);
    }
    json.EndObject();
    return json.Take();
}

String RoomEditor::RemoveSelectFurnitureTop(std::int32_t roomIdx) {
    HOT_PATCH_HOME(editor, RemoveSelectFurnitureTop, roomIdx);
    RoomVO& room = _home.RoomAt(roomIdx);
    HomeFurniture* top = TakeTopOfSelection();
    if (top == nullptr) return "";
    room.RemoveFurniture(*top);
    RefreshAfterRemoval(roomIdx);
    return top->ufid;
}

String RoomEditor::SplitSelectFurnitureTop(std::int32_t roomIdx) {
    HOT_PATCH_HOME(editor, SplitSelectFurnitureTop, roomIdx);
    HomeFurniture* top = TakeTopOfSelection();
    if (top == nullptr) return "";
    // Detaches the top piece but leaves it in the room, unlike RemoveSelectFurnitureTop.
    top->SetPileUpLayer(nullptr);
    RefreshTiles(roomIdx);
    return top->ufid;
}

String RoomEditor::RemoveSelectFurnitureByType(std::int32_t roomIdx, std::int32_t type) {
    HOT_PATCH_HOME(editor, RemoveSelectFurnitureByType, roomIdx, type);
    String removed = _home.RoomAt(roomIdx).RemoveFurnitureByType(type);
    RefreshAfterRemoval(roomIdx);
    return removed;
}

std::int32_t RoomEditor::RemoveFloor(std::int32_t roomIdx) {
    HOT_PATCH_HOME(editor, RemoveFloor, roomIdx);
    return RemoveCovering(_home.RoomAt(roomIdx), _home.RoomAt(roomIdx).floorFur.Get());
}

std::int32_t RoomEditor::RemoveWallParper(std::int32_t roomIdx) {
    HOT_PATCH_HOME(editor, RemoveWallParper, roomIdx);
    return RemoveCovering(_home.RoomAt(roomIdx), _home.RoomAt(roomIdx).wallFur.Get());
}

void RoomEditor::CleanRoom(std::int32_t idx) {
    HOT_PATCH_HOME(editor, CleanRoom, idx);
    // Lets go of the dragged piece before the room is emptied, so the drag does not hold on to
    // something removed.
    _home.drag.ReleaseMoveFurniture();
    _home.RoomAt(idx).CleanRoom();
    RefreshAfterRemoval(idx);
}

void RoomEditor::CleanRoomWithoutRep(std::int32_t idx) {
    HOT_PATCH_HOME(editor, CleanRoomWithoutRep, idx);
    _home.drag.ReleaseMoveFurniture();
    _home.RoomAt(idx).CleanRoomWithoutRep();
    RefreshAfterRemoval(idx);
}

// A `roomIdx` of -1 stands for the room the camera is in. If the piece is not in the chosen room,
// the whole home is searched.
HomeFurniture* RoomEditor::FindForEditing(std::int32_t roomIdx, const String& ufid) const {
    HomeFurniture* piece =
        _home.RoomAt(roomIdx == -1 ? _home.cameraModes.GetCamRoomIndex() : roomIdx).GetFurniture(ufid);
    return piece != nullptr ? piece : _home.GetFurnitureByUfid(ufid);
}

// Returns the top piece of the selected stack, and leaves the selection on the rest.
HomeFurniture* RoomEditor::TakeTopOfSelection() {
    HomeFurniture* selected = selectFurniture();
    if (selected == nullptr) return nullptr;
    HomeFurniture& top = selected->GetHighestFurniture();
    // If the selected piece is itself the top of a pile, the selection moves to another member, so
    // it survives when the top is taken away. A piece standing alone stays selected.
    if (&top == selected && top.IsPileUp()) SetSelectFurniture(top.furGroup.back().Get());
    return &top;
}

std::int32_t RoomEditor::RemoveCovering(RoomVO& room, const HomeFurniture* covering) {
    // A room without this covering gives 0; otherwise the result is the id of the covering
    // removed.
    if (covering == nullptr) return 0;
    room.RemoveFurnitureByType(covering->TypeId());
    room.CheckWalFloor();
    return covering->ca().id;
}

void RoomEditor::RefreshAfterRemoval(std::int32_t roomIdx) {
    _home.RoomAt(roomIdx).CheckWalFloor();
    RefreshTiles(roomIdx);
    // Tests the raw reference, because selectFurniture() already returns null for a recycled piece
    // and could not tell that one still needs releasing.
    if (_selectFurniture && _selectFurniture->isRecycled) ReleaseSelectFurniture();
}

}  // namespace rail::home
