#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The rooms in the player's coaches.
class HomeManager : public ManagerBase {};

}  // namespace rail
