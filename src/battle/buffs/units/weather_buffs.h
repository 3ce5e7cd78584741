#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The buffs that change the weather, or start and change environments.
void DescribeWeatherBuffs(ClassRegistry& classes);

}  // namespace rail::battle
