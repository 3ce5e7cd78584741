#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"

namespace rail {

namespace engine {
class Camera;
}

// Asks the camera on its object for a depth texture.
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
