#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/render/camera.h"
#include "train/world/home_peers.h"

namespace rail::home {

class TileVO;

// Pans the home's camera as the player drags: along the train, or inside a box during a close-up. A tap on the floor
// sends the captain there.
class HomeCamera final : public engine::Behaviour, public train::InnerCamera {
public:
    void SetCameraPosx(float x);  // these two don't clamp
    void SetCameraPosy(float y);
    void ClampCamera();
    void ResetCameraPos();  // to the middle of the range
    void RefreshCamera();
    void AdjustReflectionProbePos();

    // A limit of 0 keeps the camera where it is on that side.
    void SetFocusMode(bool isFocus, float limitLeftX = 0, float limitRightX = 0, float limitTopY = 0,
                      float limitBottomY = 0);
    void LockFocus() { isLockFocus = true; }
    void EndLockFocus() { isLockFocus = false; }
    void SetHomeCamCallback(std::function<void()> callback) { homeCameraAniCallBack = std::move(callback); }
    void CaptainClickNav();

    engine::Camera& Lens() const;  // `homeCamera`, or the camera on this object
    bool IsMoving() const override { return _isMoving; }
    float CurrentMouseX() const { return _lastPointer.x; }
    float CurrentMouseY() const { return _lastPointer.y; }
    // `offsetX` widens the view on both sides, in view widths.
    bool IsPointInCamera(engine::Vector3 pos, float offsetX) const;
    float GetFrustumWidth(float posZ) const;  // at that depth, truncated; 0 means the camera's own z
    float HalfViewWidthAt(float worldZ) override;
    float GetTanHalfHorizontalFovValue() const;
    bool IsPointerOverUI(engine::Vector2 mousePosition) const;
    TileVO* GetPointTileVo(engine::Vector2 mousePosition) const;  // a free floor tile, or null

    Ref<engine::Camera> homeCamera;
    Ref<engine::Camera> HomeUICamera;
    Ref<engine::Camera> additionalCamera;    // optional; moves with the camera
    Ref<engine::Component> reflectionProbe;  // optional; follows its x
    // The floor coverings that the captain can be sent across.
    std::vector<std::int32_t> floorFurList{81300148, 81300024, 81300169, 81300181,
                                           81300001, 81300218, 81300042, 81300285};
    float _leftx = 0, _rightx = 0;  // the range of a drag
    float cameraMoveSpeed = 1;
    bool isDrag = false;

    engine::Vector3 RecordPos, RecordEulerAngles;  // from before the close-up
    bool focusMode = false;
    bool isLockFocus = false;
    float focusLimitLeftX = 0, focusLimitRightX = 0, focusLimitTopY = 0, focusLimitBottomY = 0;
    std::function<void()> homeCameraAniCallBack;  // kept for scripts

private:
    void OnEnable() override;
    void Update() override;
    void Drag(engine::Vector2 pointer);
    void MoveAdditionalCamera();

    engine::Vector2 _lastPointer;
    float _cameraX = 0;
    bool _isMoving = false;  // the current drag has moved the camera
};

// Turns a camera that renders into a texture as the player drags on the image that shows it.
class TempCameraRotate final : public engine::Behaviour {
public:
    void LimitRotate(float left, float right);
    void RotateY(float eulerY);
    void ResetRotate();

    bool CanDrag() const;
    engine::GameObject* GetClickUI() const;  // the widget under the pointer, or null
    float CurrentMouseX() const { return _currentMouseX; }

    bool isDrag = false;

private:
    void Update() override;

    float _currentMouseX = 0;
    float _currentEulerY = 0;
    float _leftRotateY = 0, _rightRotateY = 0;
};

}  // namespace rail::home
