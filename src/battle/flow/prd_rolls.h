#pragma once

#include <cstdint>
#include <unordered_map>

namespace rail {

// Chances that grow with every miss and start over after a hit, so that neither luck nor bad luck
// lasts. In the long run they come true about as often as the given percentage says.
class PrdRolls {
public:
    // Whoever rolls under one id shares its misses: all bearers of one buff do.
    bool Roll(std::int64_t chance_SN, std::int32_t id);
    void Clear() { _tries.clear(); }

private:
    std::unordered_map<std::int32_t, std::int32_t> _tries;  // since the last hit, with the coming one
};

}  // namespace rail
