#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"

namespace rail {

namespace engine {
class Camera;
}

// Enables the depth texture of its object's camera.
class CameraDepthScript final : public engine::Behaviour {
protected:
    void Awake() override { TakeCamera(); }
    void OnDisable() override { _camera = nullptr; }

private:
    void Update() override;
    void TakeCamera();

    Ref<engine::Camera> _camera;
};

}  // namespace rail
