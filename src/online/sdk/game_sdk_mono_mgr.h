#pragma once

#include <functional>

namespace rail {

// The platform SDK's services.
class GameSdkMonoMgr {
public:
    // Requests the tracking permission that the OS requires.
    static void StartIOSAuth(const std::function<void()>& finish) { finish(); }
};

}  // namespace rail
