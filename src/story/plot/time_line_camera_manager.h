#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The cameras of story scenes.
class TimeLineCameraManager : public ManagerBase {};

}  // namespace rail
