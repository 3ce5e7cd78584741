/*
 * Resolves the ids in the battle configuration to records of the expected types. Nothing is kept
 * between calls, so each call repeats the lookup. The record headers are needed here because the
 * class's own header only declares these types.
 */
#include "data/manager/battle_config.h"

#include "records/battle_info_number_ca.h"
#include "records/growth_attribute_multi_ca.h"

namespace rail {

const BattleInfoNumberCA* BattleConfig::cardCostNormalCA() const {
    return ca().cardCostNormalID.GetCA<BattleInfoNumberCA>();
}
const BattleInfoNumberCA* BattleConfig::cardCostBuffCA() const {
    return ca().cardCostBuffID.GetCA<BattleInfoNumberCA>();
}
const BattleInfoNumberCA* BattleConfig::cardCostDebuffCA() const {
    return ca().cardCostDebuffID.GetCA<BattleInfoNumberCA>();
}
const GrowthAttributeMultiCA* BattleConfig::growthAttributeMultiCA() const {
    return ca().growthAttributeMultiId.GetCA<GrowthAttributeMultiCA>();
}

}  // namespace rail
