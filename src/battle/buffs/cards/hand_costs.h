/*
 * Declares the function through which the cost buffs are described to the class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeHandCostBuffs(ClassRegistry& classes);

}  // namespace rail::battle
