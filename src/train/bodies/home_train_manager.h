#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The coaches of the player's train.
class HomeTrainManager : public ManagerBase {};

}  // namespace rail
