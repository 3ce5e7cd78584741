#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Plays particle systems and keeps them in step with the battle.
class ParticleManager : public ManagerBase {};

}  // namespace rail
