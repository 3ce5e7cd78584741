#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Who is at home.
class HomeCharacterManager : public ManagerBase {};

}  // namespace rail
