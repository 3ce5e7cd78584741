#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Holds the record that the next battle is started from.
class ReplayManager : public ManagerBase {};

}  // namespace rail
