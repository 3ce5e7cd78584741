#include "ui/panels/ui_manager.h"

#include "engine/render/camera.h"
#include "engine/scene/game_object.h"

namespace rail::ui {

// The first camera with that name, or else the last main camera.
engine::Camera* UIManager::UICamera() {
    if (_uiCamera) return _uiCamera.Get();
    for (engine::Camera* camera : engine::Camera::All()) {
        if (camera->Owner().name == "UICamera") {
            _uiCamera = camera;
            break;
        }
        if (camera->Owner().name == "Main Camera") _uiCamera = camera;
    }
    return _uiCamera.Get();
}

engine::GameObject* UIManager::GetCanvas() {
    if (!_canvas) _canvas = engine::GameObject::Find("Canvas");
    return _canvas.Get();
}

}  // namespace rail::ui
