#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The characters in the home.
class HomeCharacterManager : public ManagerBase {};

}  // namespace rail
