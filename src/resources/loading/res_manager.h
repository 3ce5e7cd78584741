#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Loads assets by their addresses and unloads what nobody holds any more.
class ResManager : public ManagerBase {};

}  // namespace rail
