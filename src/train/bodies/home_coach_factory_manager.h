#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Where coaches are built.
class HomeCoachFactoryManager : public ManagerBase {};

}  // namespace rail
