/*
 * Fits a camera's field of view to the screen when it awakes, and jitters a camera's viewport
 * while isshakeCamera is set. Reset ends a shake and readies the next one.
 */
#include "battle/view/scenery/camera_components.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/math/random.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "resources/effects/env_camera.h"

namespace rail::battle {

float CameraAdjust::CalcFOV(const engine::Camera& camera, float standardFov, float standardAspect) {
    // A field of view of 60 for 16:9 becomes 67.5 on a 2:1 screen.
    return camera.Aspect() > standardAspect ? camera.Aspect() * standardFov / standardAspect : standardFov;
}

void CameraAdjust::Awake() {
    if (auto* camera = GetComponent<engine::Camera>())
        camera->fieldOfView = CalcFOV(*camera, camera->fieldOfView, 16.0f / 9);
}

void CameraShaker::Awake() {
    _latest = this;
    _camera = GetComponent<engine::Camera>();
    // Read before Reset, which writes it back to the camera.
    if (_camera) _defaultRect = _camera->rect;
    Reset();
}

void CameraShaker::Reset() {
    HOT_PATCH(CameraShaker, Reset);
    isshakeCamera = false;
    // A changed shakeTime counts from the next Reset on.
    _timeLeft = shakeTime;
    _sinceJolt = 1 / shakeFps;  // the first jolt comes at once
    if (_camera) _camera->rect = _defaultRect;
}

void CameraShaker::Update() {
    if (!isshakeCamera || !_camera) return;
    const float seconds = engine::Clock::Get().DeltaTime();
    if ((_timeLeft -= seconds) <= 0) return Reset();
    if ((_sinceJolt += seconds) < 1 / shakeFps) return;
    // The remainder is kept, so the rate holds on average when frames and jolts don't line up.
    _sinceJolt -= 1 / shakeFps;
    const auto jolt = [this] { return shakeDelta * shakeLevel * engine::Random::Range(-0.5f, 0.5f); };
    _camera->rect.x = _defaultRect.x + jolt();
    _camera->rect.y = _defaultRect.y + jolt();
}

void EnvCameraCtrl::RefreshFieldOfViewWithBattleCameraFOV() { FitEnvCameraToScreen(); }

}  // namespace rail::battle
