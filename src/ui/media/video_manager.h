#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Plays videos over the panels.
class VideoManager : public ManagerBase {};

}  // namespace rail
