#pragma once

#include "base/object/ref.h"
#include "engine/render/camera.h"
#include "engine/scene/behaviour.h"

namespace rail::train {

// Lets the player drag a camera sideways between two limits.
class TouchCamera final : public engine::Behaviour {
public:
    void InitPos();  // returns the camera to its resting position

    Ref<engine::Camera> touchCamera;
    engine::Vector3 _touchCameraPos;  // the resting position; zero to take the camera's own
    float _leftx = 0, _rightx = 0;    // the limits of the camera's local x
    float speed = 1;
    bool ignoreUI = false;  // a drag may start over a widget
    bool canDrag = false;
    bool isDrag = false;

protected:
    void Start() override { InitPos(); }
    void OnDisable() override { isDrag = false; }

private:
    void Update() override;

    float _currentMouseX = 0;
};

}  // namespace rail::train
