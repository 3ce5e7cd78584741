/*
 * Declares the function that registers the battle flow classes for scripts.
 */
#pragma once

namespace rail {

class ClassRegistry;

namespace battle {
void DescribeBattleFlow(ClassRegistry& classes);
}

}  // namespace rail
