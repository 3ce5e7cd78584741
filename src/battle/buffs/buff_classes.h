#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeBattleBuffs(ClassRegistry& classes);
void DescribeBuffBases(ClassRegistry& classes);  // a part of the above: all but the kinds

}  // namespace rail::battle
