#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// What lives in the furniture.
class HomeCreatureManager : public ManagerBase {};

}  // namespace rail
