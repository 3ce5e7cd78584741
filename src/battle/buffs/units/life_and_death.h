#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The buffs that revive or kill a unit.
void DescribeLifeAndDeathBuffs(ClassRegistry& classes);

}  // namespace rail::battle
