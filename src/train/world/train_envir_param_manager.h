#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Sky, fog and lights of each section of the road.
class TrainEnvirParamManager : public ManagerBase {
public:
    void SetLightShadow(int) {}
};

}  // namespace rail
