#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The weather manager, the base of weathers, and environments.
void DescribeWeather(ClassRegistry& classes);

}  // namespace rail::battle
