#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The in-battle tutorial.
class GuildanceManager : public ManagerBase {};

}  // namespace rail
