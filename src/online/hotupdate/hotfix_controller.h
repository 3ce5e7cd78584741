#pragma once

#include <functional>

namespace rail {

// Brings the game's files up to date before it starts.
class HotfixController {
public:
    void InitParams(const std::function<void()>& callback);
};

}  // namespace rail
