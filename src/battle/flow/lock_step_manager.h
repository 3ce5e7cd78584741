#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Exchanges the operations of a battle with the other player.
class LockStepManager : public ManagerBase {};

}  // namespace rail
