/*
 * Moves the home camera between the outside view of the train and the views of its rooms, and
 * keeps the limits within which it may travel. Opening a view leaves the old mode first, then
 * switches the camera type, and only then records the new mode. Camera flights hold the rig's
 * isLock while they run and release it on completion, so whoever kills a flight must deal with the
 * lock. The limits _leftx and _rightx come from the rooms' positions and half the width of the
 * view.
 */
#include "home/camera/camera_modes.h"

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "engine/platform/screen.h"
#include "engine/time/notify.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"
#include "home/camera/home_camera.h"
#include "home/rooms/home_part.h"
#include "records/coach_ca.h"
#include "records/home_config_ca.h"
#include "train/bodies/home_coach_skin.h"
#include "train/bodies/home_train_manager.h"
#include "ui/components/kill_tween.h"
#include "ui/panels/ui_manager.h"

namespace rail::home {

using engine::Transform;
using engine::Vector3;

namespace {

// Where the camera stands for one named type. The pointers to members are resolved against the
// home's measures at each switch, so the table holds no copies that could go stale. Without
// keepsYaw the switch turns the yaw to 0.
struct HomeCameraType {
    std::string_view name;
    float HomeMeasures::*height, HomeMeasures::*depth, HomeMeasures::*pitch;
    bool keepsYaw;
};

constexpr HomeCameraType homeCameraTypes[] = {
    {"Floor", &HomeMeasures::HomeDesignFloorCameraPosY, &HomeMeasures::HomeDesignFloorCameraPosZ,
     &HomeMeasures::HomeDesignFloorCameraAngleX, true},
    {"Wall", &HomeMeasures::HomeDesginCameraPosY, &HomeMeasures::HomeDesignCameraPosZ,
     &HomeMeasures::HomeDesignCameraAngleX, true},
    {"TrainInner", &HomeMeasures::HomeCameraPosY, &HomeMeasures::HomeCameraPosZ, &HomeMeasures::HomeCameraAngleX,
     false},
    {"Train", &HomeMeasures::CameraPosY, &HomeMeasures::CameraPosZ, &HomeMeasures::CameraAngleX, false},
};

struct Span {
    float left, right;
};

// A room with the gap to its right. The head of the train has no such gap.
Span SpanOfRoom(const HomeManager& home, std::int32_t index) {
    const RoomVO& room = home.RoomAt(index);
    const float left = room.GetLocalPosition().x;
    // A room at x 10 of size 20 with a connection of 2 spans 10 to 32; as the head it would span
    // 10 to 30.
    return {left, left + room.GetSize() + (index == 0 ? 0 : home.measures.cabinConnectWidth)};
}

// The same, with the extra room for dragging at the two ends of the train.
Span ReachOfRoom(const HomeManager& home, std::int32_t index) {
    Span span = SpanOfRoom(home, index);
    // Rooms are numbered from right to left: the last index is the left end of the train and 0,
    // the head, is the right end.
    if (index == home.RoomCount() - 1) {
        span.left -= home.measures.camLeftDragOffsetX;
    } else if (index == 0) {
        span.right += home.measures.camRightDragOffsetX;
    }
    return span;
}

}  // namespace

void CameraModes::Clear() {
    focusFurniture = curFocusViewFurniture = nullptr;
    // A killed flight never unlocks the camera, which may outlive this home: the store gives it back later.
    if (_home.cam && (isTween || (cameraMoveTween && cameraMoveTween->IsActive()))) CameraLock(false);
    // The check above asks whether cameraMoveTween is still active, so the tweens may be killed
    // only after it.
    for (auto* tween : {&focusSeq, &cameraMoveTween, &_typeSwitch, &_focusShift}) ui::KillTween(*tween);
    isTween = false;
}

void CameraModes::OpenTrain() {
    HOT_PATCH_HOME(cameraModes, OpenTrain);
    if (_home.homeMode == HomeMode::TrainMode) return;
    // Must run while homeMode still holds the old mode, since it decides by that what to undo.
    LeaveMode();
    SwitchCameraType("Train");
    if (auto* roster = CBus::Instance().Find<OccupantRoster>()) roster->RecycleAll();
    _home.homeMode = HomeMode::TrainMode;
    if (_home.homeTran) _home.homeTran->Owner().SetActive(false);
    _home.HideAllFurnitureTip();
    if (weather) weather->SetActive(true);
}

void CameraModes::OpenHome(std::int32_t index) {
    HOT_PATCH_HOME(cameraModes, OpenHome, index);
    const Shared<RoomVO> room(&_home.RoomAt(index));
    LeaveMode();
    SwitchCameraType("TrainInner");
    _home.ShowAllFurnitureTip();
    _home.homeMode = HomeMode::TrainInnerMode;
    if (_home.homeTran) _home.homeTran->Owner().SetActive(true);

    // Read after the switch of camera type, because the width of the view, and with it the range,
    // depends on the camera's z.
    const float frontDepth =
        _home.cam->GetTransform().Position().z + _home.measures.CellZ * static_cast<float>(room->ca().CoachZ);
    FitCameraRangeToTrain(_home.cam->GetFrustumWidth(frontDepth) / 2);
    // Half the width of the room and its connection leads to the middle of the two. With 10 cells,
    // 2 connecting cells and a CellX of 0.5, that is 3 to the right of the room's model, before
    // the default offset is added.
    const auto cells = static_cast<float>(room->ca().CoachX + _home.Config().CabinConnectWidthCell);
    _home.cam->SetCameraPosx(_home.measures.CellX * cells / 2 + room->model->GetTransform().Position().x +
                             _home.measures.cameraDefaultOffsetX);
    _home.cam->SetCameraPosy(_home.measures.HomeCameraPosY);
    _home.camRoom = index;
    _home.Scripts().HomeRoomIndex(index);
}

void CameraModes::OpenHomeAni(std::int32_t index, std::int32_t innerIndex) {
    HOT_PATCH_HOME(cameraModes, OpenHomeAni, index, innerIndex);
    if (camMoveLock) return;
    lastCameraType = "TrainInner";
    _home.Scripts().TrainClose();
    HomeCamera* const rig = &*_home.cam;
    const Vector3 from = rig->Lens().GetTransform().LocalPosition();
    const float roll = rig->Lens().GetTransform().LocalEulerAngles().z;
    const float centre = GetTrainCenterX(index);
    rig->isLock = true;
    // GetTrainCenterX gives 0 when there is no such coach. The slide then runs from from.x to
    // from.x, so the camera stays put for a second and the completion below still happens.
    const Shared<engine::Tween> slide = engine::TweenTo(
        rig, [from] { return from.x; }, [rig](float x) { rig->SetCameraPosx(x); }, centre > 0 ? centre : from.x, 1.0f);
    slide->onComplete = [home = Ref(_home), rig, from, roll] {
        home->cameraModes.camMoveLock = rig->isLock = false;
        engine::Camera& lens = rig->Lens();
        lens.orthographicSize = static_cast<float>(HomeManager::Config().HomeCameraSize);
        // The slide was only for show: the lens goes back to its starting x, while height, depth
        // and pitch take the values for the inside view. The roll is kept and the yaw becomes 0.
        lens.GetTransform().SetLocalPosition({from.x, home->measures.HomeCameraPosY, home->measures.HomeCameraPosZ});
        lens.GetTransform().SetLocalEulerAngles({home->measures.HomeCameraAngleX, 0, roll});
    };
}

float CameraModes::GetTrainCenterX(std::int32_t index) const {
    if (index < 0) return 0;
    const auto& outside = CBus::Instance().Get<train::HomeTrainManager>();
    const train::HomeCoachSkin* coach = outside.GetTrainByIndex(index);
    return coach == nullptr ? 0 : outside.trainTran->Position().x + coach->view->GetTransform().LocalPosition().x;
}

// Returns false, with nothing changed, if the switch to this type is refused. True means that the
// camera is in place or, with needTween, on its way there.
bool CameraModes::SetCameraType(const String& place, bool needTween, bool fitX) {
    HOT_PATCH_HOME(cameraModes, SetCameraType, place, needTween, fitX);
    if (!IsChangeCameraType(place)) return false;
    Transform& rig = _home.cam->GetTransform();
    lastCameraType = place;
    Vector3 position = rig.Position(), angles = rig.LocalEulerAngles();
    if (fitX) position.x = engine::Clamp(position.x, _home.cam->_leftx, _home.cam->_rightx);
    // A name that is not in the table keeps the current height, depth and angles; only the
    // clamping of x can then move the camera.
    const auto* type = std::ranges::find(homeCameraTypes, place.View(), &HomeCameraType::name);
    if (type != std::end(homeCameraTypes)) {
        position = {position.x, _home.measures.*type->height, _home.measures.*type->depth};
        angles = {_home.measures.*type->pitch, type->keepsYaw ? angles.y : 0, angles.z};
    }

    if (_typeSwitch) _typeSwitch->Complete();  // or it would carry on, and end at the previous type's place
    if (!needTween) {
        rig.SetPosition(position);
        rig.SetLocalEulerAngles(angles);
        return true;
    }
    const auto seconds = static_cast<float>(_home.Config().HomeCameraSwitchTime);
    const Shared<engine::Sequence> flight = engine::Sequence::Create();
    flight->Append(engine::Move(rig, position, seconds)).Join(engine::RotateLocal(rig, angles, seconds));
    // Set only after the earlier flight has been completed, since that flight's own onComplete
    // clears both flags.
    isTween = _home.cam->isLock = true;
    flight->onComplete = [home = Ref(_home)] {
        home->cameraModes.isTween = false;
        if (home->cam) home->cameraModes.CameraLock(false);
    };
    _typeSwitch = flight;
    return true;
}

// With sta, shows only the room at the camera, narrows the range to it and returns its index.
// Otherwise shows the whole train again, widens the range to match and returns -1.
std::int32_t CameraModes::LockRoomSide(bool sta, float cameraZ) {
    HOT_PATCH_HOME(cameraModes, LockRoomSide, sta, cameraZ);
    const float halfViewWidth =
        _home.cam->GetFrustumWidth(_home.measures.CellZ * static_cast<float>(_home.RoomAt(0).ca().CoachZ) + cameraZ) /
        2;
    if (sta) return ShowOneRoom(halfViewWidth);
    for (std::int32_t i = 0; i < _home.RoomCount(); ++i) {
        RoomVO& room = _home.RoomAt(i);
        room.model->SetActive(true);
        if (room.go_roomLinkbg) room.go_roomLinkbg->SetActive(true);
        // The last room is the left end of the train, with no neighbour behind its left door, so
        // that door is left as it is.
        if (i != _home.RoomCount() - 1) room.ShowLeftDoor(false);
    }
    FitCameraRangeToTrain(halfViewWidth);
    return -1;
}

// Searches from the left end down to room 1. The head is never tested: it is the answer whenever
// no other room matches, even for a camera beyond either end.
std::int32_t CameraModes::GetCamRoomIndex() const {
    for (std::int32_t i = _home.RoomCount() - 1; i > 0; --i) {
        const Span reach = ReachOfRoom(_home, i);
        const float x = _home.cam->GetTransform().Position().x;
        if (reach.left < x && x < reach.right) return i;
    }
    return 0;
}

// Takes bare limits and adds the drag offsets itself: 0 to 10 with offsets of 1 and 2 becomes -1
// to 12. Callers must not add them beforehand.
void CameraModes::SetRange(float left, float right) {
    HOT_PATCH_HOME(cameraModes, SetRange, left, right);
    _home.cam->_leftx = left - _home.measures.camLeftDragOffsetX;
    _home.cam->_rightx = right + _home.measures.camRightDragOffsetX;
    _home.cam->ClampCamera();
    _home.cam->ResetCameraPos();
}

void CameraModes::CameraLock(bool sta) { _home.cam->isLock = sta; }
void CameraModes::ResetCameraPos() { _home.cam->ResetCameraPos(); }

void CameraModes::HomeCameraMoveXTween(Vector3 targetPos, float time, Callback completeCallBack) {
    HOT_PATCH_HOME(cameraModes, HomeCameraMoveXTween, targetPos, time, completeCallBack);
    Transform& lens = _home.cam->Lens().GetTransform();
    // While a move is running, the lock is that move's own.
    if (!cameraMoveTween || !cameraMoveTween->IsActive()) _wasLockedBeforeMove = _home.cam->isLock;
    _home.cam->isLock = true;
    // The activity check above has to see the old tween, so it is killed only now. A killed move
    // does not complete, so its callback is not called when a new move replaces it.
    ui::KillTween(cameraMoveTween);
    cameraMoveTween = engine::MoveLocal(lens, engine::Axis::X,
                                        engine::Clamp(targetPos.x, _home.cam->_leftx, _home.cam->_rightx), time);
    cameraMoveTween->onComplete = [home = Ref(_home), completeCallBack] {
        // Unlocks only if the camera was unlocked before the first of a run of overlapping moves.
        // Because of the &=, a lock that was released during the move is not set again.
        home->cam->isLock &= home->cameraModes._wasLockedBeforeMove;
        home->cam->ClampCamera();
        engine::Notify(completeCallBack);
    };
}

engine::Vector2 CameraModes::GetUIPosition(Vector3 pos) const {
    engine::Vector2 screen = ToVector2(_home.cam->Lens().WorldToScreenPoint(pos));
    // Only x is held to the screen: on a width of 1920, a point at 2100 is placed at 1920, so its
    // prompt stays at the edge. The height is passed on as it is.
    screen.x = engine::Clamp(screen.x, 0.0f, static_cast<float>(engine::Screen::Get().resolution.width));
    auto& panels = CBus::Instance().Get<ui::UIManager>();
    if (!panels.uiCanvas) panels.GetCanvas();
    const auto* canvas = panels.uiCanvas ? panels.uiCanvas->GetComponent<engine::RectTransform>() : nullptr;
    if (canvas == nullptr) throw InvalidOperationException("the scene has no canvas to place a prompt on");
    // If the point cannot be mapped onto the canvas, the result is the zero vector, which a caller
    // cannot tell from a real position there.
    return ScreenToLocal(*canvas, screen, _home.cam->HomeUICamera.Get()).value_or(engine::Vector2());
}

// Undoes what the current mode did to the scene and camera, and does nothing before there are
// rooms. It does not assign homeMode itself; OpenTrain and OpenHome do so afterwards.
void CameraModes::LeaveMode() {
    if (_home.rooms.empty()) return;
    if (_home.homeMode == HomeMode::DesignMode) return _home.editor.FreeMode();
    if (_home.homeMode != HomeMode::FocusMode) return;
    ShowRestOfFocusedRoom();
    CloseCamAni();
    _home.cam->Lens().GetTransform().SetLocalPosition(_home.cam->RecordPos);
    _home.cam->Lens().GetTransform().SetLocalEulerAngles(_home.cam->RecordEulerAngles);
}

// Keeps the edges of the view within the train, apart from the drag offsets. With the train from 0
// to 60, half a view of 8 and offsets of 1 and 2, the camera may go from 7 to 54.
void CameraModes::FitCameraRangeToTrain(float halfViewWidth) {
    const float start = _home.RoomAt(_home.RoomCount() - 1).GetLocalPosition().x;
    _home.cam->_leftx = start + halfViewWidth - _home.measures.camLeftDragOffsetX;
    _home.cam->_rightx = start + _home.GetTotalRoomSize() - halfViewWidth + _home.measures.camRightDragOffsetX;
}

// If the camera is beside the train, the head room is shown and the range stays as it is.
std::int32_t CameraModes::ShowOneRoom(float halfViewWidth) {
    const float x = _home.cam->GetTransform().Position().x;
    std::int32_t shown = 0;
    for (std::int32_t i = _home.RoomCount() - 1; i >= 0; --i) {
        // The right edge counts and the left does not, so a camera on the border of two adjoining
        // rooms has one answer: for spans 0 to 12 and 12 to 22, x 12 belongs to the first.
        if (const Span reach = ReachOfRoom(_home, i); !(reach.left < x && x <= reach.right)) continue;
        // Uses the plain span, without the drag offsets by which the room was found. A room from
        // 10 to 32 with half a view of 8 gives 18 to 24.
        _home.cam->_leftx = SpanOfRoom(_home, i).left + halfViewWidth;
        _home.cam->_rightx = SpanOfRoom(_home, i).right - halfViewWidth;
        shown = i;
        break;
    }
    _home.cam->ClampCamera();
    for (std::int32_t i = 0; i < _home.RoomCount(); ++i) _home.RoomAt(i).model->SetActive(i == shown);
    RoomVO& room = _home.RoomAt(shown);
    if (room.go_roomLinkbg) room.go_roomLinkbg->SetActive(false);
    // Both neighbours are hidden now, so both doors are shown to close the ends of the room.
    room.ShowLeftDoor(true);
    room.ShowRightDoor(true);
    return shown;
}

}  // namespace rail::home
