#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The creatures that live in furniture.
class HomeCreatureManager : public ManagerBase {};

}  // namespace rail
