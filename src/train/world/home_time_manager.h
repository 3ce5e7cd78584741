#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The time of day at home.
class HomeTimeManager : public ManagerBase {};

}  // namespace rail
