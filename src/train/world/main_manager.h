#pragma once

#include "core/bus/peers.h"

namespace rail {

// Which scene the train is shown in.
class MainManager : public TrainScenes {
public:
    void OnTrainMapLoaded() override {}
};

}  // namespace rail
