/*
 * Switches on the depth texture of the camera on the same object. Update keeps looking until it
 * finds a camera, and looks again after disabling has cleared it.
 */
#include "resources/effects/camera_depth_script.h"

#include "engine/render/camera.h"
#include "engine/scene/game_object.h"

namespace rail {

void CameraDepthScript::Update() {
    if (!_camera) TakeCamera();
}

void CameraDepthScript::TakeCamera() {
    _camera = GetComponent<engine::Camera>();
    // Adds the flag to the mode so that other depth modes already set are kept.
    if (_camera) _camera->depthTextureMode = _camera->depthTextureMode | engine::DepthTextureMode::Depth;
}

}  // namespace rail
