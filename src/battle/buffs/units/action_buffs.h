#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The buffs that decide what a unit does: its skills, actions, orders and bullets.
void DescribeActionBuffs(ClassRegistry& classes);

}  // namespace rail::battle
