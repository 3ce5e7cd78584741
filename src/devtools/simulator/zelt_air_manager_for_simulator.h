#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The link to the battle simulator on a developer's desktop.
class ZeltAirManagerForSimulator : public ManagerBase {};

}  // namespace rail
