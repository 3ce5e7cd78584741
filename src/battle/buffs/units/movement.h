#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The buffs that stagger, throw, move or aim a unit.
void DescribeMovementBuffs(ClassRegistry& classes);

}  // namespace rail::battle
