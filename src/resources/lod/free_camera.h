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

// The rig that the train map's camera turns on: the camera is its first child, behind it and above. The player
// drags to turn it and pinches to see closer; the journey shakes it and lets it follow things.
class FreeCamera : public engine::Behaviour {
public:
    void SetCameraAngle(float yaw, float pitch);  // from the next `AdjustCamera` on
    void AdjustCamera();
    void SetCamera(const engine::Vector3& position_1, const engine::Vector3& rotation,
                   const engine::Vector3& position_2);
    void ChangeCameraBackYaw(std::function<void()> action);  // turns it to yaw 0 within a second
    void RefreshCameraRoll(float roll);
    void BeginTrace(engine::Transform& target);
    void StopTrace();
    void Shake(float duration, float strengthX, float strengthY, float strengthZ);

    bool IsMoving() const { return isMoving; }
    // How far a thing may be to count: a box as far as the camera draws; a point as far as monsters are shown, and
    // out only clearly beyond that, so that it doesn't flicker at the border.
    bool IsInCamera(const engine::Bounds& bounds) const;
    bool IsInCamera(const engine::Vector3& pos) const;
    bool IsOutCamera(const engine::Vector3& pos) const;
    static bool CheckCanMove();

    void CaptureInput();  // unless the pointer is over a widget
    void ReleaseInput();

    bool enableInputCapture = true;     // the player may turn it
    bool lockAndHideCursor = false;     // while the player turns it
    bool holdRightMouseCapture = true;  // by button 0 while it is held, else from button 1 until Escape
    bool ignoreUI = false;              // widgets don't keep the pointer from turning it

    // Between these pitches the camera stays at its offset; beyond them it comes closer and rises.
    float minRot = -30, maxRot = 200;
    float offset = 0, height = 0;
    float offsetScale = 0.1f, heightScale = 0.1f;

    float mainPosY = 0, mainPosZ = 0;  // where the camera is while it follows something
    float fieldOfView = 0, minFieldOfView = 0, maxFieldOfView = 0;
    float zScale = 1;      // of pinches
    float rotSpeed = 180;  // the longest drag that counts in one frame
    float lookSpeed = 5;   // degrees for a drag of 1
    float moveSpeed = 5;
    float sprintSpeed = 50;  // set by the mouse wheel
    bool m_useScrollSpeedIncrease = true;
    float m_speedIncreaseValue = 100;
    float m_yaw = 0, m_pitch = 0, m_cameraRoll = 0;
    float interpolationTime = 1;  // seconds until it looks at what it follows

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnApplicationFocus(bool hasFocus) override;
    void OnSettingsEdited() override { SetEnabled(enableInputCapture); }

private:
    void Update() override;

    void ReadConfig();
    void Place(float roll);
    void Follow();
    void Pinch(float distance);
    void Drag();
    void AdjustChildOffset();

    Ref<engine::Transform> tran_camera;
    Ref<engine::Camera> m_camera;
    Ref<engine::Transform> traceTarget;
    float time = 0;  // since it began to turn to what it follows
    float _viewMasterDistance = 0;
    float twoTouchPointDistanceBase = -1;  // between the fingers of a pinch, -1 without one
    float _tempYaw = 0, _tempPitch = 0;
    bool _isTempAngle = false;
    bool isAdjust = false;  // the camera is where the angles say
    bool isMoving = false;  // the player turned it in this frame
    bool isTrace = false;
    bool m_inputCaptured = false;
    bool _isShake = false;
};

}  // namespace rail
