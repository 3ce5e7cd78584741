/*
 * Declares how the battle's level classes enter a class registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

namespace battle {
void DescribeBattleLevels(ClassRegistry& classes);
}

}  // namespace rail
