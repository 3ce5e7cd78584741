#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The lasting buffs that stun, freeze, hide or transform a unit, or forbid it something.
void DescribeControlStates(ClassRegistry& classes);

}  // namespace rail::battle
