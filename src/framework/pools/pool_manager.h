#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Knows all object pools of the game by name.
class PoolManager : public ManagerBase {};

}  // namespace rail
