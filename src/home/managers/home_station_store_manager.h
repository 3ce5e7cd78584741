#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The stores at the stations.
class HomeStationStoreManager : public ManagerBase {};

}  // namespace rail
