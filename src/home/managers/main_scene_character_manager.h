#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The characters in the main scene.
class MainSceneCharacterManager : public ManagerBase {};

}  // namespace rail
