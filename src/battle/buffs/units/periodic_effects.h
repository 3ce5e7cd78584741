#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The buffs that apply others at a fixed rhythm, to their carrier or around it, and those that change them.
void DescribePeriodicEffects(ClassRegistry& classes);

}  // namespace rail::battle
