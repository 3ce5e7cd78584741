#pragma once

#include <functional>

namespace rail {

// The platform's own services.
class GameSdkMonoMgr {
public:
    // Asks for what the phone demands before anything is tracked.
    static void StartIOSAuth(const std::function<void()>& finish) { finish(); }
};

}  // namespace rail
