#pragma once

#include "core/bus/peers.h"

namespace rail {

// Selects the scene in which the train is shown.
class MainManager : public TrainScenes {
public:
    void OnTrainMapLoaded() override {}
};

}  // namespace rail
