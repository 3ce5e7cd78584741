#include "battle/describe.h"

#include "base/registry/class_registry.h"
#include "battle/flow/flow_classes.h"
#include "battle/units/unit_classes.h"

namespace rail {

void DescribeBattle(ClassRegistry& classes) {
    classes.Include(DescribeBattleFlow);
    classes.Include(DescribeBattleUnits);
}

}  // namespace rail
