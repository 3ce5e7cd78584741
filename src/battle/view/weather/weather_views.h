#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// All kinds of weather.
void DescribeWeatherViews(ClassRegistry& classes);

}  // namespace rail::battle
