#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The lasting buffs that apply another buff when something happens to their carrier.
void DescribeSelfTriggers(ClassRegistry& classes);

}  // namespace rail::battle
