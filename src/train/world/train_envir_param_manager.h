#pragma once

#include "core/bus/peers.h"

namespace rail {

// Sky, fog and lights of each section of the road.
class TrainEnvirParamManager : public TrainLights {
public:
    void SetLightShadow(int) override {}
};

}  // namespace rail
