/*
 * Moves a camera along its local x while the pointer is held down, and puts it back at a resting
 * position on request. Update starts and ends the drag from the button events, then turns the
 * pointer's movement since the last frame into a clamped shift.
 */
#include "train/cameras/touch_camera.h"

#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "core/util/pointer_util.h"
#include "engine/input/input.h"
#include "engine/scene/transform.h"

namespace rail::train {

void TouchCamera::InitPos() {
    HOT_PATCH(TouchCamera, InitPos);
    if (!touchCamera) return;
    engine::Transform& camera = touchCamera->GetTransform();
    if (_touchCameraPos == engine::Vector3::zero) _touchCameraPos = camera.LocalPosition();
    // The rest position has x 0 even if the camera was placed elsewhere; only y and z are kept.
    _touchCameraPos.x = 0;
    camera.SetLocalPosition(_touchCameraPos);
    camera.SetLocalRotation(engine::Quaternion::identity);
}

void TouchCamera::Update() {
    if (!touchCamera || !canDrag) {
        isDrag = false;  // or it would go on without a touch once dragging is allowed again
        return;
    }
    const engine::Input& input = engine::Input::Get();
    const engine::Vector2 pointer = input.MousePosition();
    if (input.WasButtonReleased()) isDrag = false;
    if (input.WasButtonPressed() && !isDrag && (ignoreUI || !IsOverUILayer(pointer))) {
        isDrag = true;
        _currentMouseX = pointer.x;
    }
    if (!isDrag) return;

    constexpr float unitsPerPixel = 0.01f;
    const float pixels = pointer.x - std::exchange(_currentMouseX, pointer.x);
    engine::Vector3 position = touchCamera->GetTransform().LocalPosition();
    // At speed 1, a pointer that moves 50 pixels to the right lowers x by 0.5, so the scene
    // appears to follow the pointer.
    position.x = engine::Clamp(position.x - speed * pixels * unitsPerPixel, _leftx, _rightx);
    touchCamera->GetTransform().SetLocalPosition(position);
}

}  // namespace rail::train
