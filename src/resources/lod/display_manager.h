#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Hides what is too far away.
class DisplayManager : public ManagerBase {};

}  // namespace rail
