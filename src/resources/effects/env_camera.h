#pragma once

#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"

namespace rail {

// Gives the object "EnvCamera", if there is one, the field of view that suits the screen.
inline void FitEnvCameraToScreen() {
    const engine::GameObject* object = engine::GameObject::Find("EnvCamera");
    if (auto* camera = object == nullptr ? nullptr : object->GetComponent<engine::Camera>()) {
        camera->fieldOfView = GameSetting::Instance().battleCameraFOV;
    }
}

}  // namespace rail
