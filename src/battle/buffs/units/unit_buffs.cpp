/*
 * Registers the unit buff classes under their names, with the members that can be reached through
 * the registry. Bases that have members of their own are described by hand, concrete buffs go
 * through AddProducts, and the remaining groups are handed the same registry in turn.
 */
#include "battle/buffs/units/unit_buffs.h"

#include "base/registry/class_builder.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/buffs/units/shields.h"
#include "battle/buffs/units/summons.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "data/framework/product_rows.h"

namespace rail::battle {

void DescribeUnitBuffs(ClassRegistry& classes) {
    classes.Add<BuffDamage, BuffBase>("BuffDamage")
        .Field("isDotUpdate", &BuffDamage::isDotUpdate)
        .Property("isCrit", &BuffDamage::isCrit)
        .Property("isBlock", &BuffDamage::isBlock)
        .Method("SetLevel", &BuffDamage::SetLevel)
        .Method("SetInjureToShare", &BuffDamage::SetInjureToShare)
        .Method("CalculateDamage", &BuffDamage::CalculateDamage)
        .Method("IsIgnoreDamageReduce", &BuffDamage::IsIgnoreDamageReduce);
    // Added ahead of the shield, which derives from it. The value is exposed through its getter,
    // and changes go through AddSEValueSN, which also dispels the buff at 0.
    classes.Add<BuffSustainWithValue, BuffSustain>("BuffSustainWithValue")
        .Property("seValue_SN", &BuffSustainWithValue::seValue_SN)
        .Method("AddSEValueSN", &BuffSustainWithValue::AddSEValueSN)
        .Method("GetSEValuePercentSN", &BuffSustainWithValue::GetSEValuePercentSN);
    AddProducts<BuffShield, BuffEnergyBar, BuffStrongShield, BuffStrikeShake>(classes);
    classes.Add<BuffCallSummonBase, BuffBase>("BuffCallSummonBase")
        .Method("Call", &BuffCallSummonBase::Call)
        .Method("SetProperty", &BuffCallSummonBase::SetProperty);
    // These follow their base too. A new summoning buff belongs in this list, or it is not
    // registered here.
    AddProducts<BuffCallSummon, BuffCallSummonByRandom, BuffSummonExtra>(classes);

    DescribeActionBuffs(classes);
    DescribeAttributeChanges(classes);
    DescribeControlStates(classes);
    DescribeDamageModifiers(classes);
    DescribeImmunities(classes);
    DescribeLifeAndDeathBuffs(classes);
    DescribeMovementBuffs(classes);
    DescribePeriodicEffects(classes);
    DescribePresentationBuffs(classes);
    DescribeWeatherBuffs(classes);
}

}  // namespace rail::battle
