#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The train world's cut scenes.
class TimelineManager : public ManagerBase {};

}  // namespace rail
