#pragma once

#include "core/bus/peers.h"
#include "resources/scenes/scene_info.h"

namespace rail::ui {

// The loading screen.
class LoadingManager : public LoadingScreen {
public:
    void SetLoadingPercent(SceneInfo&, float) override {}
    void SetLoadingPercent(float) {}

    bool isLoading = false;  // the screen is shown
};

}  // namespace rail::ui
