#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The scene around the train.
class HomeSceneManager : public ManagerBase {};

}  // namespace rail
