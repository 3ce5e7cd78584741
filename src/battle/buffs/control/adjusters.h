#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The lasting buffs that change other buffs as these arrive: their duration, or which buff it is.
void DescribeBuffAdjusters(ClassRegistry& classes);

}  // namespace rail::battle
