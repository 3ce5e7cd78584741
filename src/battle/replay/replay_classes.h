/*
 * Declares the function that registers the replay and lock-step classes.
 */
#pragma once

namespace rail {

class ClassRegistry;

namespace battle {
void DescribeBattleReplay(ClassRegistry& classes);
}

}  // namespace rail
