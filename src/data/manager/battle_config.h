#pragma once

#include "records/battle_config_ca.h"
#include "records/config_base.h"

namespace rail {

class BattleInfoNumberCA;
class GrowthAttributeMultiCA;

// The constants of battles. The records that it refers to are looked up on demand, so their tables aren't loaded at
// start-up; each is null when the configuration names none.
class BattleConfig : public ProductOf<BattleConfigCA, ConfigBase> {
public:
    // The number styles of card costs: normal, reduced, raised.
    const BattleInfoNumberCA* cardCostNormalCA() const;
    const BattleInfoNumberCA* cardCostBuffCA() const;
    const BattleInfoNumberCA* cardCostDebuffCA() const;
    const GrowthAttributeMultiCA* growthAttributeMultiCA() const;  // enemies' attribute factors by level
};

}  // namespace rail
