#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Notices inside the game.
class NoticeManager : public ManagerBase {};

}  // namespace rail
