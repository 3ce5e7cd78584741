#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The weather manager and environments.
void DescribeWeather(ClassRegistry& classes);

}  // namespace rail::battle
