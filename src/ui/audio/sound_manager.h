#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Plays music, voices and sounds.
class SoundManager : public ManagerBase {};

}  // namespace rail
