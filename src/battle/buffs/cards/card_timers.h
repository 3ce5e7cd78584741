/*
 * Declares the function that describes the card timer buffs to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeCardTimerBuffs(ClassRegistry& classes);

}  // namespace rail::battle
