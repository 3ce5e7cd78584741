#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Effects along the road.
class TrainEffectManager : public ManagerBase {};

}  // namespace rail
