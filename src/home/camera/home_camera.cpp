/*
 * Moves the home's camera with the pointer and sends the captain walking on a click. Update reads
 * the pointer and hands it to Drag, which pans along x between `_leftx` and `_rightx`, or inside
 * the focus limits during a close-up. The reflection probe and the additional camera copy their
 * place from the lens, so they are adjusted after it has moved. TempCameraRotate works apart from
 * this: it turns the camera on its own object while the player drags the image that shows that
 * camera's texture.
 */
#include "home/camera/home_camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/util/pointer_util.h"
#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "home/furniture/home_furniture.h"
#include "home/managers/home_station_store_manager.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "records/home_config_ca.h"
#include "train/touch/touch_handler.h"

namespace rail::home {

using engine::Input;
using engine::Transform;
using engine::Vector2;
using engine::Vector3;

namespace {

void SetLocalX(Transform& place, float x) {
    place.SetLocalPosition({x, place.LocalPosition().y, place.LocalPosition().z});
}

// The captain may be in either of two rosters, which are registered on the bus under different
// names. The first one that has the id wins; null means that neither does.
Occupant* FindCaptain() {
    const CBus& bus = CBus::Instance();
    const std::int32_t id = bus.Get<LuaManager>().IsMale() ? maleCaptainId : femaleCaptainId;
    for (const std::string_view name : {OccupantRoster::busName, HomeStationStoreManager::busName}) {
        const auto* roster = bus.Find<OccupantRoster>(name);
        if (Occupant* captain = roster == nullptr ? nullptr : roster->FindOccupant(id)) return captain;
    }
    return nullptr;
}

}  // namespace

// `_cameraX` remembers the last x set here. Moves that write to the lens directly, such as drags
// in a close-up, don't update it, so a later RefreshCamera puts the camera back at this x.
void HomeCamera::SetCameraPosx(float x) {
    _cameraX = x;
    RefreshCamera();
}

void HomeCamera::SetCameraPosy(float y) {
    HOT_PATCH(HomeCamera, SetCameraPosy, y);
    Transform& place = Lens().GetTransform();
    place.SetLocalPosition({place.LocalPosition().x, y, place.LocalPosition().z});
    MoveAdditionalCamera();
}

// An inverted range collapses to its left end, and stays so: with 5 and 3, `_rightx` becomes 5 and
// the camera goes to 5.
void HomeCamera::ClampCamera() {
    _rightx = std::max(_leftx, _rightx);
    SetCameraPosx(engine::Clamp(Lens().GetTransform().LocalPosition().x, _leftx, _rightx));
}

void HomeCamera::ResetCameraPos() { SetCameraPosx((_leftx + _rightx) / 2); }

// The lens moves first, because the probe and the additional camera read their new place from it.
void HomeCamera::RefreshCamera() {
    HOT_PATCH(HomeCamera, RefreshCamera);
    SetLocalX(Lens().GetTransform(), _cameraX);
    AdjustReflectionProbePos();
    MoveAdditionalCamera();
}

void HomeCamera::AdjustReflectionProbePos() {
    if (reflectionProbe) SetLocalX(reflectionProbe->GetTransform(), Lens().GetTransform().LocalPosition().x);
}

void HomeCamera::SetFocusMode(bool isFocus, float limitLeftX, float limitRightX, float limitTopY, float limitBottomY) {
    HOT_PATCH(HomeCamera, SetFocusMode, isFocus, limitLeftX, limitRightX, limitTopY, limitBottomY);
    isLockFocus = false;
    focusMode = isFocus;
    const Vector3 here = Lens().GetTransform().LocalPosition();
    // Standing at x 1 with limits of 0 and 4, the camera may move from 1 to 4. Leaving the mode
    // sets all four limits to 0.
    const auto limit = [&](float given, float pinned) { return !isFocus ? 0 : given == 0 ? pinned : given; };
    focusLimitLeftX = limit(limitLeftX, here.x);
    focusLimitRightX = limit(limitRightX, here.x);
    focusLimitTopY = limit(limitTopY, here.y);
    focusLimitBottomY = limit(limitBottomY, here.y);
}

void HomeCamera::CaptainClickNav() {
    HOT_PATCH(HomeCamera, CaptainClickNav);
    const Input& input = Input::Get();
    if (!input.WasButtonReleased() || IsPointerOverUI(input.MousePosition())) return;
    Occupant* captain = FindCaptain();
    if (captain == nullptr || !captain->IsVisible() || captain->IsWorking()) return;
    const TileVO* from = captain->curTile();
    // The captain has to stand on a tile whose centre is in view, with no margin, or the click is
    // ignored.
    if (from == nullptr || !IsPointInCamera(from->centerPosition, 0)) return;
    TileVO* to = GetPointTileVo(input.MousePosition());
    if (to != nullptr && to != from) captain->WalkToTap(*to);
}

engine::Camera& HomeCamera::Lens() const {
    engine::Camera* lens = homeCamera ? homeCamera.Get() : GetComponent<engine::Camera>();
    if (lens == nullptr) throw InvalidOperationException(Owner().name.Str() + " has no camera to move");
    return *lens;
}

// Viewport coordinates run from 0 to 1 across the view, so an `offsetX` of 0.1 accepts x between
// -0.1 and 1.1. Points behind the camera have a negative z and fail the near plane test.
bool HomeCamera::IsPointInCamera(Vector3 pos, float offsetX) const {
    const engine::Camera& lens = Lens();
    const Vector3 seen = lens.WorldToViewportPoint(pos);
    return seen.y > 0 && seen.y < 1 && seen.x > -offsetX && seen.x < 1 + offsetX && seen.z >= lens.nearClipPlane &&
           seen.z <= lens.farClipPlane;
}

// A `posZ` of -12.7 counts as a depth of 12; with a tangent of 0.5 the width is 12.
float HomeCamera::GetFrustumWidth(float posZ) const {
    const float depth = std::abs(std::trunc(posZ != 0 ? posZ : Lens().GetTransform().Position().z));
    return depth * 2 * GetTanHalfHorizontalFovValue();
}

float HomeCamera::HalfViewWidthAt(float worldZ) {
    return std::abs(GetTransform().Position().z - worldZ) * GetTanHalfHorizontalFovValue();
}

// The field of view is vertical, so the aspect turns its tangent into the horizontal one: 90
// degrees and an aspect of 2 give 2.
float HomeCamera::GetTanHalfHorizontalFovValue() const {
    return engine::Tan(Lens().fieldOfView * engine::degreesToRadians / 2) * Lens().Aspect();
}

bool HomeCamera::IsPointerOverUI(Vector2 mousePosition) const { return IsOverUILayer(mousePosition); }

TileVO* HomeCamera::GetPointTileVo(Vector2 mousePosition) const {
    if (engine::EventSystem::Current() == nullptr) return nullptr;
    const auto hit = engine::Physics::Get().Raycast(Lens().ScreenPointToRay(ToVector3(mousePosition)));
    const auto* touches = hit ? hit->collider->GetComponent<train::TouchHandler>() : nullptr;
    // Hits on something other than furniture become null in the cast, and furniture that isn't in
    // `floorFurList` is turned down next.
    const auto* floor = touches == nullptr ? nullptr : dynamic_cast<HomeFurniture*>(touches->data.GetObject());
    if (floor == nullptr || std::ranges::count(floorFurList, floor->ca().id) == 0) return nullptr;
    const RoomVO& room = floor->Room();
    // Columns count from the room's own x: a hit at 3.7 in a room at 1, with cells 0.5 wide, gives
    // 5.4 and so column 5. Rounding down keeps a hit just left of the room out of column 0.
    const float column = (hit->point.x - room.model->GetTransform().Position().x) / room.Manager().measures.CellX;
    const float row = std::abs(hit->point.z) / room.Manager().measures.CellZ;
    TileVO* tile = room.floorMap().GetTileVO(WholeCells(std::floor(column)), WholeCells(row));
    return tile != nullptr && tile->isEmpty() ? tile : nullptr;
}

void HomeCamera::OnEnable() {
    isDrag = false;
    cameraMoveSpeed = static_cast<float>(HomeManager::Config().CameraMoveSpeed);
}

void HomeCamera::Update() {
    const Input& input = Input::Get();
    // Releases are handled before the lock is checked, so a drag ends even if the camera was
    // locked in the middle of it.
    if (input.WasButtonReleased()) {
        isDrag = _isMoving = false;
        CaptainClickNav();
    }
    if (isLock) return;
    if (input.WasButtonPressed() && !isDrag && (ignoreUI || !IsPointerOverUI(input.MousePosition()))) {
        isDrag = true;
        _isMoving = false;
        // Drag runs in this same frame, and starting from the current pointer makes its first step
        // 0.
        _lastPointer = input.MousePosition();
    }
    if (isDrag) Drag(input.MousePosition());
}

// The camera moves against the pointer, so that the room follows it.
void HomeCamera::Drag(Vector2 pointer) {
    constexpr float unitsPerPixel = 0.01f;
    Transform& place = Lens().GetTransform();
    const Vector3 here = place.LocalPosition();
    // The pointer's x is stored before the lock check, so sideways movement during a focus lock
    // isn't made up for afterwards.
    const float dx = (pointer.x - std::exchange(_lastPointer.x, pointer.x)) * unitsPerPixel;
    if (focusMode && isLockFocus) return;
    if (focusMode) {
        const float dy = (pointer.y - std::exchange(_lastPointer.y, pointer.y)) * unitsPerPixel;
        // The closer the flight has brought the camera, the faster it pans: from a recorded z of
        // -20 to -5 the factor is 0.75. The test for 0 avoids a division by zero.
        const float speed = RecordPos.z == 0 ? 1 : std::abs((RecordPos.z - here.z) / RecordPos.z);
        place.SetLocalPosition({engine::Clamp(here.x - dx * speed, focusLimitLeftX, focusLimitRightX),
                                engine::Clamp(here.y - dy * speed, focusLimitBottomY, focusLimitTopY), here.z});
        AdjustReflectionProbePos();
        _isMoving |= std::abs(dy) > unitsPerPixel;
    } else {
        SetCameraPosx(engine::Clamp(here.x - dx * cameraMoveSpeed, _leftx, _rightx));
    }
    // More than one pixel within a frame counts as moving, even if the clamp holds the camera
    // still. The flag then stays set until the button is released or a new drag starts.
    _isMoving |= std::abs(dx) > unitsPerPixel;
}

void HomeCamera::MoveAdditionalCamera() {
    if (!additionalCamera) return;
    additionalCamera->GetTransform().SetLocalPosition(Lens().GetTransform().LocalPosition());
    additionalCamera->GetTransform().SetRotation(Lens().GetTransform().Rotation());
}

void TempCameraRotate::LimitRotate(float left, float right) {
    _leftRotateY = left;
    _rightRotateY = right;
}

// Leaves `_currentEulerY` alone and applies no limits, so the next drag goes on from the stored
// angle and not from this one.
void TempCameraRotate::RotateY(float eulerY) {
    const Vector3 angles = GetTransform().EulerAngles();
    GetTransform().SetEulerAngles({angles.x, eulerY, angles.z});
}

void TempCameraRotate::ResetRotate() {
    _currentEulerY = 0;
    GetTransform().SetEulerAngles({});
}

// The first widget hit has to be the image showing this camera's texture, so another widget hit
// ahead of it blocks the drag.
bool TempCameraRotate::CanDrag() const {
    const engine::GameObject* widget = GetClickUI();
    const auto* image = widget == nullptr ? nullptr : widget->GetComponent<engine::RawImage>();
    const auto* camera = GetComponent<engine::Camera>();
    return image != nullptr && camera != nullptr && image->MainTexture().Get() == camera->targetTexture.Get();
}

engine::GameObject* TempCameraRotate::GetClickUI() const {
    const std::vector<engine::RaycastHit> hits = PointerHitsAt(Input::Get().MousePosition());
    return hits.empty() ? nullptr : hits.front().object.Get();
}

void TempCameraRotate::Update() {
    constexpr float pixelsPerDegree = -5;
    const Input& input = Input::Get();
    const float x = input.MousePosition().x;
    if (input.WasButtonReleased()) isDrag = false;
    if (input.WasButtonPressed() && !isDrag && CanDrag()) {
        isDrag = true;
        _currentMouseX = x;
    }
    if (!isDrag) return;
    // Dragging 50 pixels to the right turns the camera by -10 degrees.
    const float turn = (x - std::exchange(_currentMouseX, x)) / pixelsPerDegree;
    // The clamped angle is what gets stored, so pulling on past a limit adds nothing, and dragging
    // back responds at once.
    _currentEulerY = engine::Clamp(_currentEulerY + turn, _leftRotateY, _rightRotateY);
    RotateY(_currentEulerY);
}

}  // namespace rail::home
