#include "home/characters/motion_parts.h"

#include "home/characters/home_character.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"

namespace rail::home {

using engine::Vector3;

void TranPart::SetPos(Vector3 pos) {
    master.SetLocalPositionNoY(pos);
    if (const TileVO* tile = master.curTile()) {
        // Rows count towards negative z.
        const int dx = WholeCells((pos.x - tile->centerPosition.x) / master.Home().measures.CellX);
        const int dy = WholeCells((tile->centerPosition.z - pos.z) / master.Home().measures.CellZ);
        TileVO* reached = tile->owner->GetTileVO(tile->x + dx, tile->y + dy);
        if (reached != nullptr && reached != tile) master.SetCurTile(reached);
    }
    FixZ();
}

void TranPart::SetWorldPos(Vector3 pos) {
    master.view->GetTransform().SetPosition({pos.x, GetWorldPos().y, pos.z});
    FixZ();
}

void TranPart::FixZ() { curRoomIdx = master.RoomIdx; }
Vector3 TranPart::GetPos() const { return master.view->GetTransform().LocalPosition(); }
Vector3 TranPart::GetWorldPos() const { return master.view->GetTransform().Position(); }

void MovePart::OnUpdate() {
    if (animDelayFrameNum > 0 && ++framNum > animDelayFrameNum) {
        animDelayFrameNum = 0;
        moveInBg = true;
        master.animePart().Play(moveInBgAnim);
    }
    if (moveInBg) {
        engine::Transform& node = master.view->GetTransform();
        node.SetPosition(node.Position() + Vector3{(enter ? -moveInBgSpeed : moveInBgSpeed) * StepTime(), 0, 0});
    }
    // Without a way, stopped, or on its own tile: from the idle state it takes up its tree again.
    if (master.FollowsTap() && Walk().IsCur() && !Walk().IsUnderWay()) {
        Stop();
        master.stateMachine().ForceIdle();
    }
}

void MovePart::OnDestroy() {
    target = nullptr;
    moveInBg = false;
}

bool MovePart::MovePos(TileVO* tile) {
    target = tile;
    Walk().GotoState(tile);
    return true;
}

bool MovePart::MovePos() {
    if (!Walk().IsCur()) Walk().GotoState();
    return true;
}

void MovePart::Stop() { Walk().Stop(); }
bool MovePart::IsMoving() const { return Walk().isMoving(); }
bool MovePart::IsError() const { return Walk().isError(); }
MoveState& MovePart::Walk() const { return master.stateMachine().moveState; }

void FlipPart::SetFlip(bool isRight) {
    if (isRight == faceToRight) return;
    faceToRight = isRight;
    master.animePart().SetFilp(isRight);
}

void FacePart::OnUpdate() {
    if (curTime == forever) return;
    curTime -= StepTime();
    if (curTime < 0) ResetFace();
}

void FacePart::ChangeFace(const String& name, float time) {
    curTime = time;
    master.animePart().SetFace(name);
}

}  // namespace rail::home
