#pragma once

#include "resources/scenes/scene_base.h"

namespace rail {

// Where the player goes from.
class Main : public SceneBase {
public:
    void SceneAwake() override {
        SceneBase::SceneAwake();
        sceneName = "Main";
    }
    void Init() override { _defaultPanel = "UI/MainUI/MainUI"; }
};

}  // namespace rail
