#pragma once

#include <cstdint>
#include <unordered_map>

namespace rail {

// Pseudo-random distribution: the chance grows with every miss and resets on a hit, which prevents long streaks. The
// long-run rate is close to the given percentage.
class PrdRolls {
public:
    // Rolls with the same id share a miss counter, such as all bearers of one buff.
    bool Roll(std::int64_t chance_SN, std::int32_t id);
    void Clear() { _tries.clear(); }

private:
    std::unordered_map<std::int32_t, std::int32_t> _tries;  // attempts since the last hit, including the next one
};

}  // namespace rail
