/*
 * Declares the function through which the draw buffs are described to the class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeDrawBuffs(ClassRegistry& classes);

}  // namespace rail::battle
