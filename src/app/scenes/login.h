#pragma once

#include "resources/scenes/scene_base.h"

namespace rail {

// Where the player signs in.
class Login : public SceneBase {
public:
    void SceneAwake() override;
    void Init() override;
};

}  // namespace rail
