#pragma once

#include "data/framework/manager_base.h"
#include "resources/scenes/scene_info.h"

namespace rail {

// The loading screen.
class LoadingManager : public ManagerBase {
public:
    void SetLoadingPercent(SceneInfo&, float) {}
};

}  // namespace rail
