#pragma once

#include <functional>

namespace rail {

// Updates the game's files before it starts.
class HotfixController {
public:
    void InitParams(const std::function<void()>& callback);
};

}  // namespace rail
