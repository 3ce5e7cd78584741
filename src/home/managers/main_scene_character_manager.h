#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Who stands in the main scene.
class MainSceneCharacterManager : public ManagerBase {};

}  // namespace rail
