#pragma once

#include "resources/scenes/scene_base.h"

namespace rail {

// The login scene.
class Login : public SceneBase {
public:
    void SceneAwake() override;
    void Init() override;
};

}  // namespace rail
