/*
 * Declares the function that registers the skill factory's class.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeBattleSkills(ClassRegistry& classes);

}  // namespace rail::battle
