#pragma once

#include <optional>

#include "base/object/ref.h"
#include "engine/math/smoothing.h"
#include "engine/render/camera.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/transform.h"

namespace rail {

// The minigames' camera rig. It looks at an object or a ground point from a distance and eases towards its targets.
// Callers can override settings, and clear an override with an empty value.
class FreeCamera2 : public engine::Behaviour {
public:
    using Override = std::optional<float>;

    // Setting one kind of target clears the other. Without a target the rig doesn't move.
    void SetViewTarget(engine::Transform* target);  // throws for null
    void SetViewPos(const std::optional<engine::Vector3>& pos);
    engine::Transform* ViewTarget() const { return _viewTarget.Get(); }
    const std::optional<engine::Vector3>& ViewPos() const { return _viewPos; }
    void SyncParameters(const engine::Vector3& pos);  // snaps to that position

    void SetCustomMoveSmoothTime(Override v) { Custom_MoveSmoothTime = v; }
    void SetCustomViewAngle(Override v) { Custom_ViewAngle = v; }
    void SetCustomViewDegree(Override v) { Custom_ViewDegree = v; }
    void SetCustomViewDistance(Override v) { Custom_ViewDistance = v; }
    void AddCustomViewAngle(float v) { Custom_ViewAngle = Custom_ViewAngle.value_or(ViewAngle) + v; }
    void AddCustomViewDegree(float v) { Custom_ViewDegree = GetViewDegree() + v; }
    void AddCustomViewDistance(float v) { Custom_ViewDistance = Custom_ViewDistance.value_or(ViewDistance) + v; }
    float GetViewDegree() const { return Custom_ViewDegree.value_or(ViewDegree); }

    void MouseViewExtend(const engine::Vector3& targetPos) const;  // leans the camera towards the pointer
    void EnableCamera(bool value);
    void Shake(float dur, const engine::Vector3& strength, int vibrato, float randomness);
    engine::Vector3 IsCanMovePos(engine::Vector3 pos) const;  // clamps the position to the limits
    engine::Camera* Camera() const { return mCamera.Get(); }

    float ViewFov = 50;
    float ViewDistance = 8;
    float ViewAngle = 35;  // the pitch
    float ViewDegree = 0;  // the yaw
    float SmoothTime = 0.3f;
    Override Custom_ViewFov, Custom_ViewDistance, Custom_ViewAngle, Custom_ViewDegree;
    Override Custom_MoveSmoothTime, Custom_MoveMaxSpeed;      // for the look-at point
    Override Custom_RoteteSmoothTime, Custom_RoteteMaxSpeed;  // for all angles
    Override Custom_FovSmoothTime, Custom_FovMaxSpeed;
    Override Custom_DisSmoothTime, Custom_DisMaxSpeed;
    float ViewOffsetHight = 0, ViewOffsetRight = 0, ViewOffsetForward = 0;  // offsets of the look-at point
    bool SoftMove = true;                                                   // false snaps instead of easing
    bool LimitMove = false;
    engine::Vector2 MinLimitPos, MaxLimitPos;  // x and z
    bool FollowTargetDir = false;              // angles are relative to the target's heading

    Ref<engine::Transform> _viewTarget;

protected:
    void Awake() override;
    void Start() override;

private:
    struct Easing;

    void LateUpdate() override;

    Easing EasingOf(const Override& smoothTime, const Override& maxSpeed) const;
    void SoftParameters();
    void UpdatePosition();

    std::optional<engine::Vector3> _viewPos;
    Ref<engine::Camera> mCamera;
    engine::Vector3 mSoftPos;
    engine::Vector3 mSoftTargetBack{0, 0, -1};  // the direction to the camera, before rotation
    float mSoftFov = 0, mSoftDistance = 0, mSoftAngle = 0, mSoftDegree = 0;
    float fovSpeed = 0, disSpeed = 0, angleSpeed = 0, degreeSpeed = 0;
    engine::Vector3 posSpeed, rotSpeed;
};

}  // namespace rail
