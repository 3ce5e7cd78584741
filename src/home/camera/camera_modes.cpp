#include <algorithm>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/time/notify.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "home/camera/home_camera.h"
#include "home/rooms/home_manager.h"
#include "records/coach_ca.h"
#include "records/home_config_ca.h"
#include "train/bodies/home_coach_skin.h"
#include "train/bodies/home_train_manager.h"
#include "ui/components/kill_tween.h"

namespace rail::home {

using engine::Transform;
using engine::Vector3;

namespace {

struct HomeCameraType {
    std::string_view name;
    float HomeManager::*height, HomeManager::*depth, HomeManager::*pitch;
    bool keepsYaw;
};

constexpr HomeCameraType homeCameraTypes[] = {
    {"Floor", &HomeManager::HomeDesignFloorCameraPosY, &HomeManager::HomeDesignFloorCameraPosZ,
     &HomeManager::HomeDesignFloorCameraAngleX, true},
    {"Wall", &HomeManager::HomeDesginCameraPosY, &HomeManager::HomeDesignCameraPosZ,
     &HomeManager::HomeDesignCameraAngleX, true},
    {"TrainInner", &HomeManager::HomeCameraPosY, &HomeManager::HomeCameraPosZ, &HomeManager::HomeCameraAngleX, false},
    {"Train", &HomeManager::CameraPosY, &HomeManager::CameraPosZ, &HomeManager::CameraAngleX, false},
};

struct Span {
    float left, right;
};

// A room with the gap to its right. The head of the train has no such gap.
Span SpanOfRoom(const HomeManager& home, std::int32_t index) {
    const RoomVO& room = home.RoomAt(index);
    const float left = room.GetLocalPosition().x;
    return {left, left + room.GetSize() + (index == 0 ? 0 : home.cabinConnectWidth)};
}

// The same, with the extra room for dragging at the two ends of the train.
Span ReachOfRoom(const HomeManager& home, std::int32_t index) {
    Span span = SpanOfRoom(home, index);
    if (index == home.RoomCount() - 1) {
        span.left -= home.camLeftDragOffsetX;
    } else if (index == 0) {
        span.right += home.camRightDragOffsetX;
    }
    return span;
}

}  // namespace

void HomeManager::OpenTrain() {
    HOT_PATCH(HomeManager, OpenTrain);
    if (homeMode == HomeMode::TrainMode) return;
    LeaveMode();
    SetCameraType("Train", false, false);
    if (auto* roster = CBus::Instance().Find<OccupantRoster>()) roster->RecycleAll();
    homeMode = HomeMode::TrainMode;
    if (homeTran) homeTran->Owner().SetActive(false);
    HideAllFurnitureTip();
    if (weather) weather->SetActive(true);
}

void HomeManager::OpenHome(std::int32_t index) {
    HOT_PATCH(HomeManager, OpenHome, index);
    const Shared<RoomVO> room(&RoomAt(index));
    LeaveMode();
    SetCameraType("TrainInner", false, false);
    ShowAllFurnitureTip();
    homeMode = HomeMode::TrainInnerMode;
    if (homeTran) homeTran->Owner().SetActive(true);

    const float frontDepth = cam->GetTransform().Position().z + CellZ * static_cast<float>(room->ca().CoachZ);
    FitCameraRangeToTrain(cam->GetFrustumWidth(frontDepth) / 2);
    const auto cells = static_cast<float>(room->ca().CoachX + Config().CabinConnectWidthCell);
    cam->SetCameraPosx(CellX * cells / 2 + room->model->GetTransform().Position().x + cameraDefaultOffsetX);
    cam->SetCameraPosy(HomeCameraPosY);
    camRoom = index;
    Scripts().HomeRoomIndex(index);
}

void HomeManager::OpenHomeAni(std::int32_t index, std::int32_t innerIndex) {
    HOT_PATCH(HomeManager, OpenHomeAni, index, innerIndex);
    if (camMoveLock) return;
    lastCameraType = "TrainInner";
    Scripts().TrainClose();
    HomeCamera* const rig = &*cam;
    const Vector3 from = rig->Lens().GetTransform().LocalPosition();
    const float roll = rig->Lens().GetTransform().LocalEulerAngles().z;
    const float centre = GetTrainCenterX(index);
    rig->isLock = true;
    const Shared<engine::Tween> slide = engine::TweenTo(
        rig, [from] { return from.x; }, [rig](float x) { rig->SetCameraPosx(x); }, centre > 0 ? centre : from.x, 1.0f);
    slide->onComplete = [home = Ref(this), rig, from, roll] {
        home->camMoveLock = rig->isLock = false;
        engine::Camera& lens = rig->Lens();
        lens.orthographicSize = static_cast<float>(Config().HomeCameraSize);
        lens.GetTransform().SetLocalPosition({from.x, home->HomeCameraPosY, home->HomeCameraPosZ});
        lens.GetTransform().SetLocalEulerAngles({home->HomeCameraAngleX, 0, roll});
    };
}

float HomeManager::GetTrainCenterX(std::int32_t index) const {
    if (index < 0) return 0;
    const auto& outside = CBus::Instance().Get<train::HomeTrainManager>();
    const train::HomeCoachSkin* coach = outside.GetTrainByIndex(index);
    return coach == nullptr ? 0 : outside.trainTran->Position().x + coach->view->GetTransform().LocalPosition().x;
}

bool HomeManager::SetCameraType(const String& place, bool needTween, bool fitX) {
    HOT_PATCH(HomeManager, SetCameraType, place, needTween, fitX);
    if (!IsChangeCameraType(place)) return false;
    Transform& rig = cam->GetTransform();
    lastCameraType = place;
    Vector3 position = rig.Position(), angles = rig.LocalEulerAngles();
    if (fitX) position.x = engine::Clamp(position.x, cam->_leftx, cam->_rightx);
    const auto* type = std::ranges::find(homeCameraTypes, place.View(), &HomeCameraType::name);
    if (type != std::end(homeCameraTypes)) {
        position = {position.x, this->*type->height, this->*type->depth};
        angles = {this->*type->pitch, type->keepsYaw ? angles.y : 0, angles.z};
    }

    if (_typeSwitch) _typeSwitch->Complete();  // or it would carry on, and end at the previous type's place
    if (!needTween) {
        rig.SetPosition(position);
        rig.SetLocalEulerAngles(angles);
        return true;
    }
    const auto seconds = static_cast<float>(Config().HomeCameraSwitchTime);
    const Shared<engine::Sequence> flight = engine::Sequence::Create();
    flight->Append(engine::Move(rig, position, seconds)).Join(engine::RotateLocal(rig, angles, seconds));
    isTween = cam->isLock = true;
    flight->onComplete = [home = Ref(this)] {
        home->isTween = false;
        if (home->cam) home->CameraLock(false);
    };
    _typeSwitch = flight;
    return true;
}

std::int32_t HomeManager::LockRoomSide(bool sta, float cameraZ) {
    HOT_PATCH(HomeManager, LockRoomSide, sta, cameraZ);
    const float halfViewWidth = cam->GetFrustumWidth(CellZ * static_cast<float>(RoomAt(0).ca().CoachZ) + cameraZ) / 2;
    if (sta) return ShowOneRoom(halfViewWidth);
    for (std::int32_t i = 0; i < RoomCount(); ++i) {
        RoomVO& room = RoomAt(i);
        room.model->SetActive(true);
        if (room.go_roomLinkbg) room.go_roomLinkbg->SetActive(true);
        if (i != RoomCount() - 1) room.ShowLeftDoor(false);
    }
    FitCameraRangeToTrain(halfViewWidth);
    return -1;
}

std::int32_t HomeManager::GetCamRoomIndex() const {
    for (std::int32_t i = RoomCount() - 1; i > 0; --i) {
        const Span reach = ReachOfRoom(*this, i);
        const float x = cam->GetTransform().Position().x;
        if (reach.left < x && x < reach.right) return i;
    }
    return 0;
}

void HomeManager::SetRange(float left, float right) {
    HOT_PATCH(HomeManager, SetRange, left, right);
    cam->_leftx = left - camLeftDragOffsetX;
    cam->_rightx = right + camRightDragOffsetX;
    cam->ClampCamera();
    cam->ResetCameraPos();
}

void HomeManager::CameraLock(bool sta) { cam->isLock = sta; }
void HomeManager::ResetCameraPos() { cam->ResetCameraPos(); }

void HomeManager::HomeCameraMoveXTween(Vector3 targetPos, float time, Callback completeCallBack) {
    HOT_PATCH(HomeManager, HomeCameraMoveXTween, targetPos, time, completeCallBack);
    Transform& lens = cam->Lens().GetTransform();
    // While a move is running, the lock is that move's own.
    if (!cameraMoveTween || !cameraMoveTween->IsActive()) _wasLockedBeforeMove = cam->isLock;
    cam->isLock = true;
    ui::KillTween(cameraMoveTween);
    cameraMoveTween =
        engine::MoveLocal(lens, engine::Axis::X, engine::Clamp(targetPos.x, cam->_leftx, cam->_rightx), time);
    cameraMoveTween->onComplete = [home = Ref(this), completeCallBack] {
        home->cam->isLock &= home->_wasLockedBeforeMove;
        home->cam->ClampCamera();
        engine::Notify(completeCallBack);
    };
}

train::InnerCamera* HomeManager::RoomCamera() const { return cam.Get(); }
const Transform* HomeManager::ListenerTransform() const { return cam ? &cam->GetTransform() : nullptr; }

// Design mode and close-ups hide parts of the home, and hold the camera.
void HomeManager::LeaveMode() {
    if (rooms.empty()) return;
    if (homeMode == HomeMode::DesignMode) return FreeMode();
    if (homeMode != HomeMode::FocusMode) return;
    ShowRestOfFocusedRoom();
    CloseCamAni();
    cam->Lens().GetTransform().SetLocalPosition(cam->RecordPos);
    cam->Lens().GetTransform().SetLocalEulerAngles(cam->RecordEulerAngles);
}

void HomeManager::FitCameraRangeToTrain(float halfViewWidth) {
    const float start = RoomAt(RoomCount() - 1).GetLocalPosition().x;
    cam->_leftx = start + halfViewWidth - camLeftDragOffsetX;
    cam->_rightx = start + GetTotalRoomSize() - halfViewWidth + camRightDragOffsetX;
}

// If the camera is beside the train, the head room is shown and the range stays as it is.
std::int32_t HomeManager::ShowOneRoom(float halfViewWidth) {
    const float x = cam->GetTransform().Position().x;
    std::int32_t shown = 0;
    for (std::int32_t i = RoomCount() - 1; i >= 0; --i) {
        if (const Span reach = ReachOfRoom(*this, i); !(reach.left < x && x <= reach.right)) continue;
        cam->_leftx = SpanOfRoom(*this, i).left + halfViewWidth;
        cam->_rightx = SpanOfRoom(*this, i).right - halfViewWidth;
        shown = i;
        break;
    }
    cam->ClampCamera();
    for (std::int32_t i = 0; i < RoomCount(); ++i) RoomAt(i).model->SetActive(i == shown);
    RoomVO& room = RoomAt(shown);
    if (room.go_roomLinkbg) room.go_roomLinkbg->SetActive(false);
    room.ShowLeftDoor(true);
    room.ShowRightDoor(true);
    return shown;
}

}  // namespace rail::home
