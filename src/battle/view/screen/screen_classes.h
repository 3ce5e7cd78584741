/*
 * Declares the function that takes a ClassRegistry for the battle screen's classes.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeBattleScreen(ClassRegistry& classes);

}  // namespace rail::battle
