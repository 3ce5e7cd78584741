#pragma once

#include <cstdint>

#include "battle/flow/safe_math.h"

namespace rail::battle {

// The change of speed per step that covers `distance_SN` in about `steps` steps from a given start speed.
constexpr std::int64_t AccelerationToCover(std::int64_t distance_SN, std::int64_t startSpeed_SN, std::int32_t steps) {
    return SafeMath::DivisionByCount(SafeMath::DivisionByCount((distance_SN - steps * startSpeed_SN) * 2, steps),
                                     steps);
}

}  // namespace rail::battle
