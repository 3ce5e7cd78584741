#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The effects that are playing in a battle.
class EffectManager : public ManagerBase {};

}  // namespace rail
