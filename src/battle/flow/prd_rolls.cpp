/*
 * Decides rolls whose threshold grows with each miss, using one battle draw per roll.
 */
#include "battle/flow/prd_rolls.h"

#include <algorithm>

#include "battle/flow/safe_math.h"

namespace rail {

bool PrdRolls::Roll(std::int64_t chance_SN, std::int32_t id) {
    std::int32_t& tries = _tries.try_emplace(id, 1).first->second;
    const std::int64_t drawn = SafeMath::RandomSN(SRandom::RandomType::battle);
    const std::int64_t percent = std::clamp<std::int64_t>(chance_SN / 100, 0, 100);
    // At 2500 (25%) the table gives 849, so the thresholds run 849, 1698, 2547; the twelfth,
    // 10188, exceeds every possible draw.
    const bool hits = drawn < SafeMath::prd[static_cast<std::size_t>(percent)] * tries;
    tries = hits ? 1 : tries + 1;
    return hits;
}

}  // namespace rail
