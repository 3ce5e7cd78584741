#pragma once

namespace rail {

// The depth textures of the train world's cameras.
class DepthTexureManager {
public:
    static DepthTexureManager* Instance() { return nullptr; }
    void Refresh(int, int) {}
};

}  // namespace rail
