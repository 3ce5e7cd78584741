#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The kinds of weather that can be seen.
void DescribeWeatherViews(ClassRegistry& classes);

}  // namespace rail::battle
