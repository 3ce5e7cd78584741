#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The cameras of the train world.
class TrainCameraManager : public ManagerBase {};

}  // namespace rail
