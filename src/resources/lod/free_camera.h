#pragma once

#include <functional>

#include "base/object/ref.h"
#include "engine/math/bounds.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/transform.h"

namespace rail {

namespace engine {
class Camera;
}

// The orbit rig of the train map's camera, which is its first child, behind and above it. The player drags to rotate
// and pinches to zoom; the journey can shake it and make it follow objects.
class FreeCamera : public engine::Behaviour {
public:
    void SetCameraAngle(float yaw, float pitch);  // applied by the next `AdjustCamera`
    void AdjustCamera();
    void SetCamera(const engine::Vector3& position_1, const engine::Vector3& rotation,
                   const engine::Vector3& position_2);
    void ChangeCameraBackYaw(std::function<void()> action);  // returns to yaw 0 over one second
    void RefreshCameraRoll(float roll);
    void BeginTrace(engine::Transform& target);
    void StopTrace();
    void Shake(float duration, float strengthX, float strengthY, float strengthZ);

    bool IsMoving() const { return isMoving; }
    // Range checks: bounds against the camera's draw distance, a point against the monster display distance. The latter
    // has hysteresis, to avoid flicker at the boundary.
    bool IsInCamera(const engine::Bounds& bounds) const;
    bool IsInCamera(const engine::Vector3& pos) const;
    bool IsOutCamera(const engine::Vector3& pos) const;
    static bool CheckCanMove();

    void CaptureInput();  // ignored while the pointer is over a widget
    void ReleaseInput();

    bool enableInputCapture = true;     // the player may rotate it
    bool lockAndHideCursor = false;     // while rotating
    bool holdRightMouseCapture = true;  // true: while button 0 is held; false: from button 1 until Escape
    bool ignoreUI = false;              // rotate even when the pointer is over a widget

    // Within this pitch range the camera keeps its offset; outside it, it moves closer and higher.
    float minRot = -30, maxRot = 200;
    float offset = 0, height = 0;
    float offsetScale = 0.1f, heightScale = 0.1f;

    float mainPosY = 0, mainPosZ = 0;  // the camera's position while following
    float fieldOfView = 0, minFieldOfView = 0, maxFieldOfView = 0;
    float zScale = 1;      // pinch sensitivity
    float rotSpeed = 180;  // the maximum drag per frame
    float lookSpeed = 5;   // degrees per unit of drag
    float moveSpeed = 5;
    float sprintSpeed = 50;  // set by the mouse wheel
    bool m_useScrollSpeedIncrease = true;
    float m_speedIncreaseValue = 100;
    float m_yaw = 0, m_pitch = 0, m_cameraRoll = 0;
    float interpolationTime = 1;  // seconds to turn towards a follow target

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnApplicationFocus(bool hasFocus) override;

private:
    void Update() override;
    void LateUpdate() override;

    void ReadConfig();
    void Place(float roll);
    void Follow();
    void Pinch(float distance);
    void Drag();
    void AdjustChildOffset();
    void EndShake() const;

    Ref<engine::Transform> tran_camera;
    Ref<engine::Camera> m_camera;
    Ref<engine::Transform> traceTarget;
    float time = 0;  // seconds since it began to turn towards the follow target
    float _viewMasterDistance = 0;
    float twoTouchPointDistanceBase = -1;  // the pinch distance; -1 if not pinching
    float _tempYaw = 0, _tempPitch = 0;
    bool _isTempAngle = false;
    bool isAdjust = false;  // the camera already matches the angles
    bool isMoving = false;  // the player rotated it this frame
    bool isTrace = false;
    bool m_inputCaptured = false;
    bool _isShake = false;
};

}  // namespace rail
