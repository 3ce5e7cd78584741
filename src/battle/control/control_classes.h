/*
 * Declares the function that describes the unit controllers to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

namespace battle {
void DescribeBattleControl(ClassRegistry& classes);
}

}  // namespace rail
