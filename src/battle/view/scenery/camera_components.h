#pragma once

// Small behaviours for the object of a camera.

#include "base/object/ref.h"
#include "engine/math/rect.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {
class Camera;
}

namespace rail::battle {

// Widens the field of view once, on a screen that is wider than 16:9.
class CameraAdjust final : public engine::Behaviour {
public:
    static float CalcFOV(const engine::Camera& camera, float standardFov, float standardAspect);

private:
    void Awake() override;
};

// Jitters the viewport for a moment.
class CameraShaker final : public engine::Behaviour {
public:
    static CameraShaker* Inst() { return _latest.Get(); }

    void shake() { isshakeCamera = true; }
    void Reset();

    bool isshakeCamera = false;
    float shakeLevel = 3;
    float shakeTime = 0.15f;    // in seconds
    float shakeFps = 45;        // jolts a second
    float shakeDelta = 0.005f;  // of the screen, for each level

private:
    void Awake() override;
    void Update() override;

    static inline Ref<CameraShaker> _latest;

    Ref<engine::Camera> _camera;
    engine::Rect _defaultRect;
    float _timeLeft = 0;
    float _sinceJolt = 0;
};

// Marks the camera of a 3D background.
class EnvCameraCtrl final : public engine::Behaviour {
public:
    static void RefreshFieldOfViewWithBattleCameraFOV();
};

// Does nothing; scenes still name it.
class CameraFilter final : public engine::Behaviour {};

}  // namespace rail::battle
