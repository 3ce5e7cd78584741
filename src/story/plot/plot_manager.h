#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Plays story scenes.
class PlotManager : public ManagerBase {};

}  // namespace rail
