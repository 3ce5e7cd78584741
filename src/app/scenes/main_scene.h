/*
 * Names the main menu's scene once the base class has woken, and sets the panel it opens by
 * default.
 */
#pragma once

#include "core/hotpatch/hot_patch.h"
#include "resources/scenes/scene_base.h"

namespace rail {

// The main menu scene.
class Main : public SceneBase {
public:
    void SceneAwake() override {
        HOT_PATCH(Main, SceneAwake);
        SceneBase::SceneAwake();
        sceneName = "Main";
    }
    void Init() override { _defaultPanel = "UI/MainUI/MainUI"; }
};

}  // namespace rail
