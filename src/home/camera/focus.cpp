/*
 * Flies the home's camera up to one piece of furniture and back. On the way in, the piece's box
 * gives the camera's distance and the range of later drags, and the old camera place is recorded
 * in HomeCamera. On the way out the room is shown again, the camera returns to the recorded place,
 * and CloseCamAni resets the mode. Both flights go through FlyCamera, which locks the camera and
 * leaves the unlocking to the arrival callback.
 */
#include <algorithm>
#include <cmath>

#include "core/bus/cbus.h"
#include "engine/time/notify.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_part.h"
#include "records/home_config_ca.h"
#include "ui/components/kill_tween.h"

namespace rail::home {

using engine::Bounds;
using engine::Vector3;

namespace {

// How a camera frames a box: by its height on a wide screen, and by its width otherwise.
struct Framing {
    // With a field of view of 90 degrees and an aspect of 2, the tangents are 1 and 2, so the
    // screen is wide. A box 3 high with its front at z 4 then needs a distance of 1.5, which puts
    // the camera at z 2.5.
    Framing(const engine::Camera& lens, const Bounds& box)
        : tanHalfHeight(engine::Tan(lens.fieldOfView * engine::degreesToRadians / 2)),
          tanHalfWidth(tanHalfHeight * lens.Aspect()),
          distance(IsWide() ? box.extents.y / tanHalfHeight : box.extents.x / tanHalfWidth),
          cameraZ(box.Min().z - distance) {}

    bool IsWide() const { return tanHalfHeight < tanHalfWidth; }

    // The order matters: members are initialised as declared, and IsWide() reads both tangents
    // while `distance` is being computed.
    float tanHalfHeight, tanHalfWidth;
    float distance;  // from the front of the box
    float cameraZ;
};

// The piece with its base, which counts even while it is hidden.
Bounds CloseUpBounds(const HomeFurniture& piece, bool withStack) {
    Bounds box = piece.BoxBounds();
    if (!piece.viewPart.baseBoxColliders.empty()) {
        Bounds base = piece.BaseBoxBounds();
        base.center.y = piece.view->GetTransform().LocalPosition().y - piece.GetBaseHeight() / 2;
        box.Enclose(base);
    }
    for (const Ref<HomeFurniture>& member : piece.furGroup) {
        if (withStack && !member->viewPart.boxColliders.empty()) box.Enclose(member->VisibleBounds());
    }
    return box;
}

// How far the player may drag the camera from `target` to see the rest of the piece and its stack.
engine::Rect DragBox(const HomeFurniture& piece, const Bounds& box, const Framing& framing, Vector3 target) {
    const float depth = std::abs(box.Min().z - target.z);
    // Half the box less half the view at its front: a half-width of 5, a depth of 2 and a tangent
    // of 1 leave 3 on either side.
    const float sideways = framing.IsWide() ? std::max(box.extents.x - depth * framing.tanHalfWidth, 0.0f) : 0;
    // Negative when the view reaches past the box; that spare part then reduces the heights added
    // below, down to 0.
    const float unseen = framing.IsWide() ? 0 : box.extents.y - depth * framing.tanHalfHeight;
    const float up = std::max(piece.GetHigherHeight() + unseen, 0.0f);
    const float down = std::max(piece.GetLowerHeight() + unseen, 0.0f);
    return engine::Rect::FromCorners({target.x - sideways, target.y - down}, {target.x + sideways, target.y + up});
}

OccupantRoster* HomeCharacters() { return CBus::Instance().Find<OccupantRoster>(); }

}  // namespace

void CameraModes::CamFocusToFurniture(const String& ufid, Vector3 posOffset, float focusTime, bool bAllCenter,
                                      bool bCamMove, Callback callBack) {
    HOT_PATCH_HOME(cameraModes, CamFocusToFurniture, ufid, posOffset, focusTime, bAllCenter, bCamMove, callBack);
    // During a close-up, or for a piece that isn't found or has no box colliders, the call ends
    // here without running `callBack`.
    HomeFurniture* piece = _home.homeMode == HomeMode::FocusMode ? nullptr : _home.GetFurnitureByUfid(ufid);
    if (piece == nullptr || piece->viewPart.boxColliders.empty()) return;
    LeaveMode();
    const engine::Camera& lens = _home.cam->Lens();
    _home.homeMode = HomeMode::FocusMode;
    focusFurniture = piece;
    if (OccupantRoster* characters = HomeCharacters()) characters->HideAll();
    piece->Room().HideAllFurniture(*piece);
    piece->Room().HideAllTip();
    // Has to be recorded before the flight: CamFocusEnd returns here, and HomeCamera::Drag derives
    // its close-up speed from this z.
    _home.cam->RecordPos = lens.GetTransform().LocalPosition();
    _home.cam->RecordEulerAngles = lens.GetTransform().LocalEulerAngles();

    const Bounds box = CloseUpBounds(*piece, bAllCenter);
    const Framing framing(lens, box);
    const Vector3 target =
        Vector3{box.center.x, box.center.y, framing.cameraZ - static_cast<float>(_home.Config().focusCameraOffsetZ)} +
        posOffset;
    const engine::Rect range = DragBox(*piece, box, framing, target);
    const Vector3 angles{static_cast<float>(piece->ca().checkCameraRotationX), 0, 0};
    // Without `bCamMove`, CameraLock isn't called on arrival, and the lock that FlyCamera set
    // stays on.
    FlyCamera(target, angles, focusTime, [home = Ref(_home), bCamMove, range, callBack] {
        home->cameraModes.isTween = false;
        if (bCamMove) {
            home->cameraModes.CameraLock(false);
            home->cam->SetFocusMode(true, range.Min().x, range.Max().x, range.Max().y, range.Min().y);
        }
        home->cam->AdjustReflectionProbePos();
        engine::Notify(callBack);
    });
}

void CameraModes::CamFocusEnd(Callback callBack) {
    HOT_PATCH_HOME(cameraModes, CamFocusEnd, callBack);
    if (_home.homeMode != HomeMode::FocusMode) return;
    ShowRestOfFocusedRoom();
    // `callBack` runs while `homeMode` is still FocusMode and `focusFurniture` is still set;
    // CloseCamAni resets both afterwards.
    FlyCamera(_home.cam->RecordPos, _home.cam->RecordEulerAngles, 1, [home = Ref(_home), callBack] {
        engine::Notify(callBack);
        home->cameraModes.CloseCamAni();
    });
}

void CameraModes::ShowRestOfFocusedRoom() {
    if (OccupantRoster* characters = HomeCharacters()) characters->ReShowAll();
    const bool isThere = focusFurniture && !focusFurniture->isRecycled;
    // If the piece is gone or recycled, the room that the camera is at takes the place of the
    // piece's own.
    RoomVO& room = isThere ? focusFurniture->Room() : _home.RoomAt(GetCamRoomIndex());
    room.ReShowAllHide();
    room.ShowAllTip();
}

void CameraModes::CloseCamAni() {
    HOT_PATCH_HOME(cameraModes, CloseCamAni);
    ui::KillTween(focusSeq);
    ui::KillTween(_focusShift);
    isTween = _home.cam->isLock = false;
    _home.cam->SetFocusMode(false);
    focusFurniture = curFocusViewFurniture = nullptr;
    _home.homeMode = HomeMode::TrainInnerMode;
}

String CameraModes::GetFocusFurnitureUfid() {
    HOT_PATCH_HOME(cameraModes, GetFocusFurnitureUfid);
    const HomeFurniture* piece = curFocusViewFurniture ? curFocusViewFurniture.Get() : focusFurniture.Get();
    if (piece == nullptr) return "";
    _home.cam->LockFocus();
    engine::Transform& lens = _home.cam->Lens().GetTransform();
    // Halfway between the bottom of the base and the top of the piece: at y 2, with a height of 3
    // and a base of 1, those are 1 and 5, so the middle is 3.
    const float middle =
        piece->view->GetTransform().Position().y + (piece->GetSelfHeight() - piece->GetBaseHeight()) / 2;
    ui::KillTween(_focusShift);
    _focusShift = engine::MoveLocal(lens, {lens.Position().x, middle, lens.Position().z}, 0.2f);
    return piece->ufid;
}

float CameraModes::GetFocusOffsetZ(const engine::Camera& c, Bounds b, float offset) const {
    return Framing(c, b).cameraZ + offset;
}

// Kills the previous flight so that two tweens don't pull at one camera. Move and turn run side by
// side, and `onArrival` has to clear `isTween`.
void CameraModes::FlyCamera(Vector3 localPosition, Vector3 localAngles, float seconds, Callback onArrival) {
    engine::Transform& lens = _home.cam->Lens().GetTransform();
    isTween = _home.cam->isLock = true;
    ui::KillTween(focusSeq);
    const Shared<engine::Sequence> flight = engine::Sequence::Create();
    flight->Append(engine::MoveLocal(lens, localPosition, seconds))
        .Join(engine::RotateLocal(lens, localAngles, seconds));
    flight->onComplete = std::move(onArrival);
    focusSeq = flight;
}

}  // namespace rail::home
