/*
 * Computes a camera pose from a look-at point, two angles and a distance, each eased separately.
 * `LateUpdate` works in two stages: `SoftParameters` moves the `mSoft` values towards their goals,
 * and `UpdatePosition` turns them into the rig's pose. A pose set on the rig from outside is
 * therefore overwritten while there is a target. The speed fields carry the damping over to the
 * next frame, so each eased value needs its own.
 */
#include "resources/lod/free_camera_2.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/tween/transform_tweens.h"

namespace rail {

using engine::Quaternion;
using engine::Transform;
using engine::Vector3;

namespace {

constexpr Vector3 worldBack{0, 0, -1};

}  // namespace

// Eases a value towards its target, and snaps when it is close enough.
struct FreeCamera2::Easing {
    using Damp = float (*)(float current, float target, float& velocity, const engine::SmoothStep& step);

    // Within the tolerance the value becomes exactly the goal, as damping alone would only creep
    // closer.
    void Ease(float& value, float goal, float& speed, float tolerance, Damp damp) const {
        value = isSoft && std::abs(value - goal) > tolerance ? damp(value, goal, speed, step) : goal;
    }
    void Ease(Vector3& value, const Vector3& goal, Vector3& speed, bool isThere) const {
        value = isSoft && !isThere ? SmoothDamp(value, goal, speed, step) : goal;
    }

    bool isSoft;
    engine::SmoothStep step;
};

void FreeCamera2::Awake() {
    mCamera = Owner().GetComponentInChildren<engine::Camera>(engine::Inactive::Include);
    if (mCamera) mCamera->fieldOfView = ViewFov;
    // Starts at the settings, so the first frames don't ease up from 0.
    mSoftFov = ViewFov;
    mSoftDistance = ViewDistance;
    mSoftAngle = ViewAngle;
    mSoftDegree = ViewDegree;
}

void FreeCamera2::Start() {
    if (_viewTarget) UpdatePosition();
}

void FreeCamera2::SetViewTarget(Transform* target) {
    HOT_PATCH(FreeCamera2, SetViewTarget, target);
    if (target == nullptr) engine::Log::Error("相机目标设置了一个空值");
    _viewPos.reset();
    _viewTarget = target;
    // Takes the new heading at once, so with `FollowTargetDir` the rig doesn't swing over from the
    // old target's heading.
    mSoftTargetBack = -_viewTarget->Forward();
}

void FreeCamera2::SetViewPos(const std::optional<Vector3>& pos) {
    HOT_PATCH(FreeCamera2, SetViewPos, pos);
    // An empty value is stored all the same, and `LateUpdate` then leaves the rig where it is.
    if (!pos) engine::Log::Error("相机目标点设置了一个空值");
    _viewTarget = nullptr;
    _viewPos = pos;
}

void FreeCamera2::SyncParameters(const Vector3& pos) {
    HOT_PATCH(FreeCamera2, SyncParameters, pos);
    SetViewPos(pos);
    Custom_MoveSmoothTime.reset();
    // Being at the goal already, the point skips damping in the `LateUpdate` below, and without
    // leftover speed it doesn't drift afterwards. The field of view, distance and angles still
    // ease by one step.
    mSoftPos = pos;
    posSpeed = {};
    LateUpdate();
}

void FreeCamera2::LateUpdate() {
    if (!_viewPos && !_viewTarget) return;
    SoftParameters();
    UpdatePosition();
    // Only the finished position is limited. The rig keeps its direction, and `mSoftPos` goes on
    // following the target beyond the limits.
    if (LimitMove) GetTransform().SetPosition(IsCanMovePos(GetTransform().Position()));
}

FreeCamera2::Easing FreeCamera2::EasingOf(const Override& smoothTime, const Override& maxSpeed) const {
    engine::SmoothStep step{.smoothTime = smoothTime.value_or(SmoothTime),
                            .deltaTime = engine::Clock::Get().DeltaTime()};
    if (maxSpeed) step.maxSpeed = *maxSpeed;
    return {.isSoft = SoftMove, .step = step};
}

void FreeCamera2::SoftParameters() {
    EasingOf(Custom_FovSmoothTime, Custom_FovMaxSpeed)
        .Ease(mSoftFov, Custom_ViewFov.value_or(ViewFov), fovSpeed, 0.01f, engine::SmoothDamp);
    if (mCamera) mCamera->fieldOfView = mSoftFov;
    EasingOf(Custom_DisSmoothTime, Custom_DisMaxSpeed)
        .Ease(mSoftDistance, Custom_ViewDistance.value_or(ViewDistance), disSpeed, 0.0001f, engine::SmoothDamp);

    const Easing turning = EasingOf(Custom_RoteteSmoothTime, Custom_RoteteMaxSpeed);
    // Angles take the shorter way round: from 350 to 10 they turn 20 degrees forward, not 340
    // back.
    turning.Ease(mSoftAngle, Custom_ViewAngle.value_or(ViewAngle), angleSpeed, 0.01f, engine::SmoothDampAngle);
    turning.Ease(mSoftDegree, GetViewDegree(), degreeSpeed, 0.01f, engine::SmoothDampAngle);
    if (FollowTargetDir && _viewTarget) {
        const Vector3 back = -_viewTarget->Forward();
        turning.Ease(mSoftTargetBack, back, rotSpeed, Angle(mSoftTargetBack, back) <= 0.1f);
    } else {
        mSoftTargetBack = worldBack;
    }

    const Vector3 goal = _viewPos ? *_viewPos : _viewTarget->Position();
    EasingOf(Custom_MoveSmoothTime, Custom_MoveMaxSpeed)
        .Ease(mSoftPos, goal, posSpeed, SquaredLength(mSoftPos - goal) <= 0.0001f);
}

void FreeCamera2::UpdatePosition() {
    const Transform* target = _viewTarget.Get();
    const Vector3 up = target ? target->Up() : Vector3::up;
    const Vector3 right = target ? target->Right() : Vector3::right;
    const Vector3 forward = target ? target->Forward() : Vector3::forward;
    const bool isTurnedAlong = FollowTargetDir && target != nullptr;
    // The right factor acts first, so the pitch is applied before the yaw. With the initial
    // settings, 35 degrees at distance 8 puts the camera about 4.6 above and 6.6 behind the point.
    const Quaternion turn = Quaternion::AngleAxis(mSoftDegree, isTurnedAlong ? up : Vector3::up) *
                            Quaternion::AngleAxis(mSoftAngle, isTurnedAlong ? right : Vector3::right);
    const Vector3 towardsCamera = Normalize(turn * mSoftTargetBack);

    Transform& rig = GetTransform();
    rig.SetPosition(mSoftPos + up * ViewOffsetHight + right * ViewOffsetRight + forward * ViewOffsetForward +
                    towardsCamera * mSoftDistance);
    rig.SetForward(-towardsCamera);
}

void FreeCamera2::MouseViewExtend(const Vector3& targetPos) const {
    HOT_PATCH(FreeCamera2, MouseViewExtend, targetPos);
    if (!mCamera) return;
    Transform& camera = mCamera->GetTransform();
    const Vector3 right = camera.Right();
    // Takes the heading from the right vector, which stays level when the camera pitches, even
    // straight down, so `targetPos` is read along the ground.
    const float heading = SignedAngle(Vector3::right, {right.x, 0, right.z}, Vector3::up);
    const Vector3 goal = GetTransform().Position() + Quaternion::AngleAxis(heading, Vector3::up) * targetPos;
    // Covers a tenth of the remaining way per call, so it takes repeated calls: after 10 of them
    // about 65% is done.
    camera.SetPosition(LerpUnclamped(camera.Position(), goal, 0.1f));
}

void FreeCamera2::EnableCamera(bool value) {
    HOT_PATCH(FreeCamera2, EnableCamera, value);
    Owner().SetActive(value);
}

// Shakes the camera, not the rig, whose position `LateUpdate` keeps setting anew.
void FreeCamera2::Shake(float dur, const Vector3& strength, int vibrato, float randomness) {
    HOT_PATCH(FreeCamera2, Shake, dur, strength, vibrato, randomness);
    if (!mCamera) return;
    engine::Tweens::Get().Complete(mCamera->GetTransform());  // or the camera would drift away with every overlap
    engine::ShakePosition(mCamera->GetTransform(), {.strength = strength, .vibrato = vibrato, .randomness = randomness},
                          dur);
}

// The limits are flat, so their `y` bounds the world's z; the height passes unchanged.
Vector3 FreeCamera2::IsCanMovePos(Vector3 pos) const {
    pos.x = engine::Clamp(pos.x, MinLimitPos.x, MaxLimitPos.x);
    pos.z = engine::Clamp(pos.z, MinLimitPos.y, MaxLimitPos.y);
    return pos;
}

}  // namespace rail
