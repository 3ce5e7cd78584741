#pragma once

#include <cstdint>

#include "battle/buffs/buff_base.h"

namespace rail {
class BuffGSCA;
}

namespace rail::battle {

// A scripted branch: runs a logic node and returns its result as the branch code. The node finds the buff in
// `BattleControlManager::curGSBuff`.
class BuffGS : public ProductOf<BuffGSCA, BuffBase> {
public:
    std::int32_t OnStart(BuffCarrier& target) override;
};

}  // namespace rail::battle
