#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// Lasting kinds that apply other buffs at intervals, after a delay, or when the weather changes.
void DescribeBuffTimers(ClassRegistry& classes);

}  // namespace rail::battle
