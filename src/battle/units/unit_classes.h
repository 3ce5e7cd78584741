#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeAttributes(ClassRegistry& classes);  // attribute tables and snapshots
void DescribeUnitManager(ClassRegistry& classes);
void DescribeBattleUnits(ClassRegistry& classes);

}  // namespace rail::battle
