#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Sends requests to the game server, one at a time.
class ServerConnectManager : public ManagerBase {
public:
    void ClearAllProtocol() {}
};

}  // namespace rail
