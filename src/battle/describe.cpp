#include "battle/describe.h"

#include "base/registry/class_registry.h"
#include "battle/flow/flow_classes.h"

namespace rail {

void DescribeBattle(ClassRegistry& classes) { classes.Include(DescribeBattleFlow); }

}  // namespace rail
