#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The buffs that change the numbers of a unit or a team directly.
void DescribeAttributeChanges(ClassRegistry& classes);

}  // namespace rail::battle
