/*
 * Makes the battle's buff classes known to a registry, in a fixed sequence: the shared data
 * descriptions, the buff bases, then the kinds, family by family.
 */
#include "battle/buffs/buff_classes.h"

#include "base/registry/class_registry.h"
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
#include "battle/buffs/units/unit_buffs.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"

namespace rail::battle {

void DescribeBattleBuffs(ClassRegistry& classes) {
    classes.Include(DescribeData);
    DescribeBuffBases(classes);
    // These two kinds are listed here directly, while the calls below each add a whole family. A
    // new kind of an existing family belongs in that family's own `AddProducts` list; only a new
    // family needs another call in this function.
    AddProducts<BuffTree, BuffGS>(classes);

    // The families of kinds
    DescribeUnitBuffs(classes);
    DescribeBuffAdjusters(classes);
    DescribeSelfTriggers(classes);
    DescribeTriggers(classes);
    DescribeCardTriggers(classes);
    DescribeUnitTriggers(classes);
    DescribeDamageTrigger(classes);
    DescribeBuffTimers(classes);
    DescribeSearchAndRouting(classes);
    DescribeUnitJudges(classes);
    DescribeCardJudges(classes);
    DescribeValueRecords(classes);
    DescribeCustomValues(classes);
    DescribeCardBuffs(classes);
    DescribeDispels(classes);
}

}  // namespace rail::battle
