#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Leads the player through a battle.
class GuildanceManager : public ManagerBase {};

}  // namespace rail
