#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Loads what the camera comes close to.
class LodAssetLoadManager : public ManagerBase {};

}  // namespace rail
