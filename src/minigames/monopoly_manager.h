#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The dice board game.
class MonopolyManager : public ManagerBase {};

}  // namespace rail
