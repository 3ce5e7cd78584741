/*
 * Declares the function that registers the buffs changing a team's cost.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeCostPoolBuffs(ClassRegistry& classes);

}  // namespace rail::battle
