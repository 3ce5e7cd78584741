/*
 * Declares the function that registers the battle's action classes by name.
 */
#pragma once

namespace rail {

class ClassRegistry;

namespace battle {
void DescribeBattleActions(ClassRegistry& classes);
}

}  // namespace rail
