#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The buffs that change other buffs: their duration, their level, or which buff arrives.
void DescribeBuffAdjusters(ClassRegistry& classes);

}  // namespace rail::battle
