#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Where the player touches the battle.
class MouseManager : public ManagerBase {};

}  // namespace rail
