#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The sessions of the world map and their events.
class MapSessionManager : public ManagerBase {};

}  // namespace rail
