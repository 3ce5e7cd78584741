#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// All kinds of effects, and their managers.
void DescribeEffects(ClassRegistry& classes);

}  // namespace rail::battle
