/*
 * Derives the view from `m_yaw` and `m_pitch`, which `Place` writes to the rig, shifting its child
 * camera when the pitch leaves its range. On each frame `Update` waits for loading, carries out a
 * pending adjustment, and then lets following, shaking and player input take precedence in that
 * order. Code that changes the angles must call `Place` afterwards, and code that poses the rig
 * directly must copy its angles back, or the next drag would jump. A shake is a tween on the same
 * transform, so `AdjustCamera` and `SetCamera` end it before they set a pose.
 */
#include "resources/lod/free_camera.h"

#include <cmath>

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/util/pointer_util.h"
#include "core/util/util.h"
#include "data/framework/factory_base.h"
#include "engine/input/cursor.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "records/default_config_ca.h"
#include "records/train_camera_config_ca.h"
#include "records/train_camera_list_fvo.h"
#include "resources/lod/lod_asset_load_manager.h"

namespace rail {

using engine::Input;
using engine::Transform;
using engine::Vector3;

namespace {

constexpr float outMargin = 500;  // hysteresis beyond the view distance

}  // namespace

// Reads the settings first, since the camera's field of view is copied from them. Without a child,
// `m_camera` stays null: both `IsInCamera` checks then return false and `IsOutCamera` returns
// true.
void FreeCamera::Awake() {
    ReadConfig();
    SetEnabled(enableInputCapture);
    if (GetTransform().ChildCount() == 0) return;
    tran_camera = GetTransform().GetChild(0);
    m_camera = tran_camera->GetComponent<engine::Camera>();
    if (m_camera) m_camera->fieldOfView = fieldOfView;
}

// Falls back to usable defaults if there are no tables.
void FreeCamera::ReadConfig() {
    FactoryBase* factory = CBus::Instance().FindFactory("ConfigFactory");
    if (factory == nullptr) {
        minRot = 5, maxRot = 185;
        offset = -25, height = 1.8f;
        offsetScale = 0.1f, heightScale = 0.5f;
        mainPosY = mainPosZ = 0;
        zScale = 1;
        fieldOfView = maxFieldOfView = 56, minFieldOfView = 40;
        m_yaw = -180, m_pitch = 0;
        _viewMasterDistance = 500;
        return;
    }
    const auto read = [](float& field, double value) { field = static_cast<float>(value); };
    const auto& common = factory->GetCA<DefaultConfigCA>(DefaultConfigCA::recordId);
    read(minRot, common.minCameraRot);
    read(maxRot, common.maxCameraRot);
    read(offset, common.privtCamera);
    read(offsetScale, common.offsetScale);
    read(heightScale, common.heightScale);
    read(zScale, common.offsetZSpeed);
    read(rotSpeed, common.rotSpeed);
    read(fieldOfView, common.FieldOfView);
    read(minFieldOfView, common.MinFieldOfView);
    read(maxFieldOfView, common.MaxFieldOfView);
    read(_viewMasterDistance, common.cam_ViewMasterDistance);

    const auto& cameras = factory->GetCA<TrainCameraConfigCA>(TrainCameraConfigCA::recordId).trainCameraList;
    if (cameras.empty()) throw InvalidOperationException("The train camera table is empty");
    const TrainCameraListFVO& first = cameras[0];
    read(height, first.posY);
    read(m_yaw, first.rotY);
    read(m_pitch, first.rotX);
    read(mainPosY, first.mainPosY);
    read(mainPosZ, first.mainPosZ);
}

// Without hold mode the capture starts at once; with it, `Update` waits for the button.
void FreeCamera::OnEnable() {
    if (enableInputCapture && !holdRightMouseCapture) CaptureInput();
}

void FreeCamera::OnDisable() {
    if (m_inputCaptured) ReleaseInput();
}

void FreeCamera::OnApplicationFocus(bool hasFocus) {
    if (!hasFocus && m_inputCaptured) ReleaseInput();
}

void FreeCamera::CaptureInput() {
    HOT_PATCH(FreeCamera, CaptureInput);
    if (!ignoreUI && IsOverUILayer(Input::Get().MousePosition())) return;
    if (lockAndHideCursor) {
        engine::Cursor::Get().lock = engine::CursorLock::Locked;
        engine::Cursor::Get().isVisible = false;
    }
    m_inputCaptured = true;
}

void FreeCamera::ReleaseInput() {
    HOT_PATCH(FreeCamera, ReleaseInput);
    if (lockAndHideCursor) {
        engine::Cursor::Get().lock = engine::CursorLock::None;
        engine::Cursor::Get().isVisible = true;
    }
    m_inputCaptured = false;
    twoTouchPointDistanceBase = -1;
}

bool FreeCamera::CheckCanMove() { return LodAssetLoadManager::state != LodAssetLoadManager::LoadState::Loading; }

void FreeCamera::Update() {
    if (!CheckCanMove()) return;
    isMoving = false;
    // `isAdjust` starts as false, so the first update after loading places the camera. `StopTrace`
    // clears it to request another placement, and `SetCamera` sets it to keep its own pose.
    if (!std::exchange(isAdjust, true)) AdjustCamera();
    if (isTrace) {
        Follow();
        return;
    }
    if (_isShake || !enableInputCapture) return;

    const Input& input = Input::Get();
    if (!m_inputCaptured && input.WasButtonPressed(holdRightMouseCapture ? 0 : 1)) CaptureInput();
    const std::vector<engine::Touch>& touches = input.Touches();
    // Two fingers zoom even without a capture, and return before `Drag` so that the same movement
    // doesn't also rotate the view.
    if (touches.size() >= 2) {
        Pinch(Distance(touches[0].position, touches[1].position));
        return;
    }
    twoTouchPointDistanceBase = -1;
    if (!m_inputCaptured) return;
    if (m_useScrollSpeedIncrease) {
        sprintSpeed = std::max(moveSpeed, sprintSpeed + input.Axis("Mouse ScrollWheel") * m_speedIncreaseValue);
    }
    Drag();
}

// Releases the input here, since `Update` may return early, as during a shake.
void FreeCamera::LateUpdate() {
    const Input& input = Input::Get();
    const bool isLetGo = holdRightMouseCapture ? input.WasButtonReleased(0) : input.WasKeyPressed(engine::Key::Escape);
    if (m_inputCaptured && isLetGo) ReleaseInput();
}

void FreeCamera::Pinch(float distance) {
    // On the first call the base equals the distance, so the change is 0. Later calls measure from
    // the previous one, and with a `zScale` of 1 a change of 100 shifts the field of view by 1
    // degree before clamping.
    if (twoTouchPointDistanceBase == -1) twoTouchPointDistanceBase = distance;
    const float change = std::exchange(twoTouchPointDistanceBase, distance) - distance;
    fieldOfView = engine::Clamp(fieldOfView - change * zScale * 0.01f, minFieldOfView, maxFieldOfView);
    if (m_camera) m_camera->fieldOfView = fieldOfView;
}

void FreeCamera::Drag() {
    const float x = engine::Clamp(Input::Get().Axis("Mouse X"), -rotSpeed, rotSpeed);
    const float y = engine::Clamp(Input::Get().Axis("Mouse Y"), -rotSpeed, rotSpeed);
    if (x == 0 && y == 0) return;
    isMoving = true;
    // `fmod` keeps the sign, so the yaw stays between -360 and 360: 350 plus 20 gives 10, and -350
    // minus 20 gives -10.
    m_yaw = std::fmod(m_yaw + x * lookSpeed, 360.0f);
    m_pitch = std::fmod(m_pitch - y * lookSpeed, 180.0f);
    Place(m_cameraRoll);
}

void FreeCamera::SetCameraAngle(float yaw, float pitch) {
    HOT_PATCH(FreeCamera, SetCameraAngle, yaw, pitch);
    _tempYaw = yaw;
    _tempPitch = pitch;
    _isTempAngle = true;
}

void FreeCamera::AdjustCamera() {
    HOT_PATCH(FreeCamera, AdjustCamera);
    if (std::exchange(_isTempAngle, false)) {
        m_yaw = _tempYaw;
        m_pitch = _tempPitch;
    }
    // Has to precede `Place`, since completing a shake writes the rig's rotation and would
    // overwrite the new one.
    EndShake();
    Place(0);
}

void FreeCamera::Place(float roll) {
    // Measures how far the pitch lies outside its range, as a share of the exceeded limit. With
    // the fallback values, pitch 0 lies 5 below the limit of 5, so `beyond` is 1: the height grows
    // from 1.8 to 2.7 and the offset shrinks from -25 to -22.5. Inside the range `beyond` is 0,
    // and a limit of 0 skips the division.
    const float border = m_pitch < minRot ? minRot : m_pitch > maxRot ? maxRot : m_pitch;
    const float beyond = border == 0 ? 0 : std::abs(border - m_pitch) / border;
    if (tran_camera) {
        tran_camera->SetLocalPosition({0, height * (1 + beyond * heightScale), offset * (1 - offsetScale * beyond)});
        tran_camera->SetLocalRotation({});  // only the rig turns the view
    }
    GetTransform().SetLocalEulerAngles({m_pitch, m_yaw, roll});
}

void FreeCamera::RefreshCameraRoll(float roll) {
    HOT_PATCH(FreeCamera, RefreshCameraRoll, roll);
    m_cameraRoll = roll;
    // Set all three: a pitch beyond 90 doesn't read back the same.
    GetTransform().SetLocalEulerAngles({m_pitch, m_yaw, roll});
}

void FreeCamera::ChangeCameraBackYaw(std::function<void()> action) {
    HOT_PATCH(FreeCamera, ChangeCameraBackYaw, action);
    // The tween runs on the plain number, not along the shorter arc: from 270 it turns back
    // through 180 to 0. Its setter changes only `m_yaw`, so `onUpdate` has to move the rig.
    const auto turning = engine::TweenTo<float>(
        this, [this] { return m_yaw; }, [this](float yaw) { m_yaw = yaw; }, 0, 1);
    turning->onUpdate = [this] { Place(m_cameraRoll); };
    turning->onComplete = std::move(action);
}

void FreeCamera::SetCamera(const Vector3& position_1, const Vector3& rotation, const Vector3& position_2) {
    HOT_PATCH(FreeCamera, SetCamera, position_1, rotation, position_2);
    EndShake();
    isAdjust = true;
    GetTransform().SetLocalPosition(position_1);
    GetTransform().SetLocalEulerAngles(rotation);
    if (tran_camera) tran_camera->SetLocalPosition(position_2);
    // Keeps the angles in step with the rig, so that the next drag starts from this view. That
    // drag also calls `Place`, which replaces `position_2`.
    m_yaw = std::fmod(rotation.y, 360.0f);
    m_pitch = rotation.x;
}

void FreeCamera::BeginTrace(Transform& target) {
    HOT_PATCH(FreeCamera, BeginTrace, target);
    time = 0;
    isTrace = true;
    traceTarget = target;
}

void FreeCamera::StopTrace() {
    HOT_PATCH(FreeCamera, StopTrace);
    isTrace = false;
    // Makes the next `Update` put the camera back at its orbit offset, with the angles that
    // `AdjustChildOffset` took from the last followed view.
    isAdjust = false;
}

void FreeCamera::Follow() {
    if (!traceTarget) {
        StopTrace();
        return;
    }
    Transform& rig = GetTransform();
    const Vector3 direction = Normalize(traceTarget->Position() - rig.Position());
    // Blends from the current direction, not from the one at the start, so the turn speeds up:
    // with an interpolation time of 1 second, half of the remaining way is covered at 0.5.
    rig.SetForward(Lerp(rig.Forward(), direction, time / interpolationTime));
    time += engine::Clock::Get().DeltaTime();
    if (time > interpolationTime) time = 0;
    AdjustChildOffset();
}

void FreeCamera::AdjustChildOffset() {
    const Vector3 angles = GetTransform().LocalEulerAngles();
    m_yaw = angles.y;
    // Euler angles are read back as 0 to 360, so an upward tilt has to become negative again: with
    // a `maxRot` of 185, 350 becomes -10.
    m_pitch = angles.x > maxRot ? angles.x - 360 : angles.x;
    if (tran_camera) tran_camera->SetLocalPosition({0, mainPosY, mainPosZ});
}

void FreeCamera::Shake(float duration, float strengthX, float strengthY, float strengthZ) {
    HOT_PATCH(FreeCamera, Shake, duration, strengthX, strengthY, strengthZ);
    // Must precede the flag: ending the old shake runs its `onKill`, which clears `_isShake`.
    EndShake();
    _isShake = true;
    const auto shaking =
        engine::ShakeRotation(GetTransform(), {.strength = {strengthX, strengthY, strengthZ}}, duration);
    shaking->onKill = [camera = Ref<FreeCamera>(*this)] {
        if (camera) camera->_isShake = false;
    };
}

// It would turn the rig back to where it began.
void FreeCamera::EndShake() const { engine::Tweens::Get().Complete(GetTransform()); }

bool FreeCamera::IsInCamera(const engine::Bounds& bounds) const {
    return m_camera && Distance(bounds.center, m_camera->GetTransform().Position()) <= m_camera->farClipPlane;
}

bool FreeCamera::IsInCamera(const Vector3& pos) const {
    return m_camera && !Util::CheckOutOfDistance2D(pos, m_camera->GetTransform().Position(), _viewMasterDistance);
}

// With the fallback distance of 500, a point is out only beyond 1000. At 700 it isn't out yet,
// even if `IsInCamera` already rejects it, so a caller can keep its state in between.
bool FreeCamera::IsOutCamera(const Vector3& pos) const {
    return !m_camera || Distance(pos, m_camera->GetTransform().Position()) > _viewMasterDistance + outMargin;
}

}  // namespace rail
