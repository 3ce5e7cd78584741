/*
 * Keeps the pose of the battle's camera and writes it to the engine's cameras in every step.
 * SetPosition and SetRotation change the base pose, at once or by a tween, and Update adds the
 * screen shakes to it before it places the cameras. The scene's own camera stays in _uiCamera,
 * while a 3D background can replace _mainCamera through SetMainCamera. InitParams records the
 * scene camera's state, and Clear puts it back.
 */
#include "battle/view/scenery/camera_manager.h"

#include "battle/flow/battle_peers.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/named.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_manager.h"
#include "engine/tween/value_tween.h"
#include "records/enum_common.h"
#include "records/enum_post_process.h"
#include "resources/effects/post_process_lookup.h"
#include "resources/effects/shader_filters.h"

namespace rail::battle {

namespace {

// The first root with the tag decides: if it has no camera, the search ends with null.
engine::Camera* FindBattleSceneCamera() {
    const engine::Scene* scene = engine::SceneManager::Get().FindScene("Battle");
    if (scene == nullptr) return nullptr;
    for (const auto& root : scene->Roots()) {
        if (root->tag == "MainCamera") return root->GetComponent<engine::Camera>();
    }
    return nullptr;
}

}  // namespace

void CameraManager::InitParams() {
    HOT_PATCH(CameraManager, InitParams);
    BattleCamera::InitParams();
    if (engine::Camera* camera = FindBattleSceneCamera()) {
        // This comes first, because it fills the origin pose that is copied below.
        SetMainCamera(*camera);
        _uiCamera = camera;
        _sceneFieldOfView = camera->fieldOfView;
    }
    cameraPosition = _scenePosition = mainCameraOriginPosition;
    cameraAngle = _cameraRotation = mainCameraOriginRotation;
    isSystemRotating = false;
    // The Ref shows whether the manager still exists, which the plain pointer in _shakes can't.
    // ShakeOf checks both.
    _shakeManager = _cbus->FindManager(IScreenShakes::busName);
    _shakes = dynamic_cast<const IScreenShakes*>(_shakeManager.Get());
    OEF::Instance().AddUnscalable(*this, {"CameraManager.Update", [this] { Update(); }});
}

// A battle that restarts in place takes the scene's camera over again, so it is left as it was found.
void CameraManager::Clear() {
    HOT_PATCH(CameraManager, Clear);
    // The tweens stop first, so that they can't move the camera after it has been restored.
    _moving.Stop();
    _turning.Stop();
    _rotationUpdate = nullptr;
    if (_uiCamera) {
        _uiCamera->GetTransform().SetPosition(_scenePosition);
        _uiCamera->GetTransform().SetLocalEulerAngles(_cameraRotation);
        _uiCamera->fieldOfView = _sceneFieldOfView;
        RemovePostProcesses(_uiCamera->Owner());
    }
    _mainCamera = _uiCamera = nullptr;
    BattleCamera::Clear();
}

// cameraPosition and cameraAngle stay as they are, so the next Update moves the new camera to the
// battle's current pose. Rotation callbacks then measure from the new origin.
void CameraManager::SetMainCamera(engine::Camera& camera) {
    HOT_PATCH(CameraManager, SetMainCamera, camera);
    _mainCamera = &camera;
    mainCameraOriginPosition = camera.GetTransform().Position();
    mainCameraOriginRotation = camera.GetTransform().LocalEulerAngles();
}

// A vertical shake doesn't move the camera, but pitches it.
void CameraManager::Update() {
    HOT_PATCH(CameraManager, Update);
    using enum Enum_Common::Axis;
    constexpr float degreesPerMetre = 4;
    const engine::Vector3 position = cameraPosition + engine::Vector3{ShakeOf(x), 0, ShakeOf(z)};
    // Unless isSystemRotating is set, each step returns to the scene's rotation plus shakes, which
    // overwrites an angle from SetRotation. The methods here only clear that flag, so the caller
    // of a scripted turn has to set it.
    TurnTo(isSystemRotating ? cameraAngle : _cameraRotation + engine::Vector3{ShakeOf(rx), ShakeOf(ry), ShakeOf(rz)});
    if (!_mainCamera) return;
    _mainCamera->GetTransform().SetPosition(position);
    // The pitch is added for the camera alone and isn't stored in cameraAngle: a vertical shake of
    // 0.5 tilts it by 2 degrees.
    _mainCamera->GetTransform().SetLocalEulerAngles(cameraAngle + engine::Vector3{ShakeOf(y) * degreesPerMetre, 0, 0});
    // The scene's own camera follows the position, but not the angle.
    if (_uiCamera && _uiCamera != _mainCamera) _uiCamera->GetTransform().SetPosition(position);
}

float CameraManager::ShakeOf(Enum_Common::Axis axis) const {
    return _shakeManager && _shakes != nullptr && _shakes->IsEnvShake(axis)
               ? static_cast<float>(_shakes->GetShake(axis, false))
               : 0;
}

void CameraManager::SetPosition(engine::Vector3 position, float tweenTime) {
    HOT_PATCH(CameraManager, SetPosition, position, tweenTime);
    // An earlier move ends here even if the new one is immediate; otherwise its tween would go on
    // overwriting the position.
    _moving.Stop();
    if (tweenTime <= 0) return MoveTo(position);
    _moving.Start(
        engine::TweenTo<engine::Vector3>(
            this, [this] { return cameraPosition; }, [this](engine::Vector3 now) { MoveTo(now); }, position, tweenTime),
        engine::Ease::OutQuad);
}

// The weather gets the base position without the shakes.
void CameraManager::MoveTo(engine::Vector3 position) {
    cameraPosition = position;
    if (Peers().weather != nullptr) Peers().weather->Follow(position);
}

void CameraManager::SetRotation(engine::Vector3 angles, float tweenTime, RotationUpdate rotationUpdate,
                                bool isInvokeComplete) {
    HOT_PATCH(CameraManager, SetRotation, angles, tweenTime, rotationUpdate, isInvokeComplete);
    _turning.Stop();
    if (tweenTime <= 0) {
        TurnTo(angles);
    } else {
        // The start angle is copied now, so a later change of cameraAngle by Update doesn't shift
        // it.
        engine::Tween& turn = _turning.Start(engine::TweenTo<engine::Vector3>(
                                                 this, [from = cameraAngle] { return from; },
                                                 [this](engine::Vector3 now) { TurnTo(now); }, angles, tweenTime),
                                             engine::Ease::OutQuad);
        // After this, Update takes the angle back to the scene's rotation. An immediate turn
        // leaves the flag alone.
        if (isInvokeComplete) turn.onComplete = [this] { isSystemRotating = false; };
    }
    // Set last, so an immediate turn above still reports to the former callback. The new one hears
    // of the next TurnTo, which Update calls in each step.
    _rotationUpdate = std::move(rotationUpdate);
}

void CameraManager::TurnTo(engine::Vector3 angles) {
    // Listeners get the turn away from the resting pose: with an origin of 30 degrees about x, an
    // angle of 35 is told as 5.
    cameraAngle = angles;
    // A copy, because the callback may set another.
    if (const RotationUpdate tell = _rotationUpdate) tell(angles - mainCameraOriginRotation);
}

void CameraManager::SetFieldOfView(float degrees) {
    if (_mainCamera) _mainCamera->fieldOfView = degrees;
}

// The distortion bends the whole picture, so it goes on a 3D background's camera unless the scene's own has one.
PostProcessBase* CameraManager::GetPostProcessEffect(Enum_PostProcess::EffectType type) {
    HOT_PATCH(CameraManager, GetPostProcessEffect, type);
    if (!_uiCamera) return nullptr;
    const bool isForMain = type == Enum_PostProcess::EffectType::Distortion && _mainCamera &&
                           _uiCamera->GetComponent<Distortion>() == nullptr;
    return GetPostProcess((isForMain ? _mainCamera : _uiCamera)->Owner(), type);
}

PostProcessBase* CameraManager::GetPostProcessEffect(std::string_view type) {
    return GetPostProcessEffect(
        static_cast<Enum_PostProcess::EffectType>(Named<Enum_PostProcess::EffectType>(String(type))));
}

}  // namespace rail::battle
