/*
 * Declares the function that adds the scenery classes to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeBattleScenery(ClassRegistry& classes);

}  // namespace rail::battle
