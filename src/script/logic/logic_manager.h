#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Evaluates the logic that tables describe.
class LogicManager : public ManagerBase {};

}  // namespace rail
