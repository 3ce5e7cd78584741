/*
 * Writes ten stats from a unit's record into the property as Number values, one SetAttributeBase
 * call for each. The cost restored per frame comes from the record only if isUseCustomCostRestore
 * is set; otherwise the battle configuration supplies it.
 */
#include "battle/units/record_attributes.h"

#include <utility>

#include "battle/units/property.h"
#include "records/battle_config_ca.h"
#include "records/unit_ca.h"

namespace rail {

void SetRecordAttributes(Property& property, const UnitCA& unit, const BattleConfigCA& config) {
    using enum Enum_Unit::AttributeType;
    const std::pair<AttributeName, std::int64_t> values[] = {
        {HpMax, unit.hp_SN},
        {Def, unit.def_SN},
        {Atk, unit.atk_SN},
        {Cri, unit.crit_SN},
        {CriDamage, unit.critDMG_SN},
        {Accelerate, unit.atkSpeed_SN},
        {Block, unit.block_SN},
        {BlockRate, unit.blockRate_SN},
        {Luck, unit.luck_SN},
        {CostRestore, unit.isUseCustomCostRestore ? unit.costRestorePerFrame_SN : config.costRestorePerFrame_SN},
    };
    for (const auto& [name, valueSN] : values) property.SetAttributeBase(valueSN, name, Property::NumType::Number);
}

}  // namespace rail
