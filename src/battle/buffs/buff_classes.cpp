#include "battle/buffs/buff_classes.h"

#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/control/adjusters.h"
#include "battle/buffs/control/buff_gs.h"
#include "battle/buffs/control/buff_tree.h"
#include "battle/buffs/control/dispels.h"
#include "battle/buffs/control/judges.h"
#include "battle/buffs/control/self_triggers.h"
#include "battle/buffs/control/timers.h"
#include "battle/buffs/control/triggers.h"
#include "battle/buffs/control/unit_search.h"
#include "battle/buffs/control/value_records.h"
#include "battle/buffs/units/action_buffs.h"
#include "battle/buffs/units/attribute_changes.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/buffs/units/control_states.h"
#include "battle/buffs/units/damage_modifiers.h"
#include "battle/buffs/units/immunities.h"
#include "battle/buffs/units/life_and_death.h"
#include "battle/buffs/units/movement.h"
#include "battle/buffs/units/periodic_effects.h"
#include "battle/buffs/units/presentation.h"
#include "battle/buffs/units/shields.h"
#include "battle/buffs/units/summons.h"
#include "battle/buffs/units/weather_buffs.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"

namespace rail::battle {

void DescribeBattleBuffs(ClassRegistry& classes) {
    classes.Include(DescribeData);
    DescribeBuffBases(classes);
    AddProducts<BuffCallSummon, BuffCallSummonByRandom, BuffSummonExtra>(classes);
    AddProducts<BuffTree, BuffGS, BuffShield, BuffEnergyBar, BuffStrongShield, BuffStrikeShake>(classes);

    // The families of kinds
    DescribeBuffAdjusters(classes);
    DescribeSelfTriggers(classes);
    DescribeTriggers(classes);
    DescribeCardTriggers(classes);
    DescribeUnitTriggers(classes);
    DescribeDamageTrigger(classes);
    DescribeBuffTimers(classes);
    DescribeSearchAndRouting(classes);
    DescribeDamageModifiers(classes);
    DescribeImmunities(classes);
    DescribePeriodicEffects(classes);
    DescribeAttributeChanges(classes);
    DescribeControlStates(classes);
    DescribeMovementBuffs(classes);
    DescribeLifeAndDeathBuffs(classes);
    DescribeWeatherBuffs(classes);
    DescribeActionBuffs(classes);
    DescribePresentationBuffs(classes);
    DescribeUnitJudges(classes);
    DescribeCardJudges(classes);
    DescribeValueRecords(classes);
    DescribeCustomValues(classes);
    DescribeCardBuffs(classes);
    DescribeDispels(classes);
}

}  // namespace rail::battle
