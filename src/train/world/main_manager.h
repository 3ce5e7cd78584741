#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Which scene the train is shown in.
class MainManager : public ManagerBase {
public:
    static String TRAIN_MAP_SCENE_NAME();

    void OnTrainMapLoaded() {}

    String bgSceneName;  // the scene being loaded behind the panels
};

}  // namespace rail
