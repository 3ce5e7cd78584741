/*
 * Keeps track of the piece or character being dragged and turns pointer movement into grid cells.
 * Each move is worked out from the cell where the drag began plus the whole offset since then, so
 * rounding errors do not build up from frame to frame. SetMoveFurniture and SetMoveCharacter
 * record that cell and must come before the offset functions. Starting a furniture drag also
 * selects the piece in the editor.
 */
#include "home/design/drag.h"

#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_part.h"

namespace rail::home {

using engine::GameObject;
using engine::Vector3;

void Drag::Clear() {
    _moveFurniture = nullptr;
    _moveCharacter = nullptr;
    exitFurnitureLst.clear();
    DestoryTempPileUpObj();
}

HomeFurniture* Drag::moveFurniture() const {
    return _moveFurniture && !_moveFurniture->isRecycled ? _moveFurniture.Get() : nullptr;
}

void Drag::SetMoveFurniture(HomeFurniture* fur) {
    _moveFurniture = fur;
    isPressedOn = false;
    // Ending a drag keeps the start cell and the editor's selection, and ResetSelectFurniturePos
    // needs both to put the piece back.
    if (fur == nullptr) return;
    lastSelectFurniturePos = {fur->PosX, fur->PosY};
    isFloor = fur->OwnMap() == MapType::floor;
    _home.editor.SetSelectFurniture(fur);
    // SetSelectFurniture has just shown the piece's own grid; the other one now keeps only its
    // error tiles.
    isFloor ? _home.editor.HideWallGrid(true) : _home.editor.HideFloorGrid(true);
}

void Drag::SetMoveCharacter(Occupant* character) {
    _moveCharacter = character;
    if (const TileVO* tile = character == nullptr ? nullptr : character->curTile()) {
        _lastSelectCharacterPos = {tile->x, tile->y};
    }
}

void Drag::SetFurniturePosOffset(HomeFurniture& fur, Vector3 offset) {
    HOT_PATCH_HOME(drag, SetFurniturePosOffset, fur, offset);
    // Dragging a floor piece up moves it back, towards the wall.
    const float rows = fur.OwnMap() == MapType::floor
                           ? -offset.y / _home.measures.yChangeZFurniture / _home.measures.CellZ
                           : offset.y / _home.measures.CellY;
    _home.RoomAt(_home.editor.lockRoomIndex)
        .SetFurniture(lastSelectFurniturePos.x + WholeCells(offset.x / _home.measures.CellX),
                      lastSelectFurniturePos.y + WholeCells(rows), fur);
    // Checks both grids, since a piece can also conflict with furniture on the other one.
    _home.editor.RefreshTiles(_home.editor.lockRoomIndex, true);
}

void Drag::SetCharacterPosOffset(Occupant& character, Vector3 offset, float originY) {
    HOT_PATCH_HOME(drag, SetCharacterPosOffset, character, offset, originY);
    // A character that stands on no tile has no room to move in, so the drag is ignored.
    if (character.curTile() == nullptr) return;
    _home.RoomAt(character.curTile()->roomIdx)
        .SetCharacter(_lastSelectCharacterPos.x + WholeCells(offset.x / _home.measures.CellX),
                      _lastSelectCharacterPos.y - WholeCells((offset.y - originY) / _home.measures.YChangeZ),
                      character);
}

void Drag::ResetSelectFurniturePos(std::int32_t roomIdx) {
    HOT_PATCH_HOME(drag, ResetSelectFurniturePos, roomIdx);
    HomeFurniture* selected = _home.editor.selectFurniture();
    if (selected == nullptr) return;
    _home.RoomAt(roomIdx).SetFurniture(lastSelectFurniturePos.x, lastSelectFurniturePos.y, *selected);
    _home.editor.RefreshTiles(roomIdx);
}

void Drag::InstantiateTempPileUpObj(HomeFurniture& fur, HomeFurniture& toFur) {
    HOT_PATCH_HOME(drag, InstantiateTempPileUpObj, fur, toFur);
    DestoryTempPileUpObj();
    const HomeFurniture& top = toFur.GetHighestFurniture();
    Vector3 position = top.view->GetTransform().Position();
    // Puts the preview on top of the target stack. A top piece at height 2 that is 1 tall, with no
    // offset and a base height of 0.2 below the dragged stack, gives 2.8.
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
    // The preview is only for show; with its colliders on, it could be hit or touched like real
    // furniture.
    for (auto* collider : tempPileUpObj->GetComponentsInChildren<engine::BoxCollider>()) collider->SetEnabled(false);
}

void Drag::DestoryTempPileUpObj() { GameObject::DestroyImmediate(tempPileUpObj.Get()); }

}  // namespace rail::home
