#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeBattleBuffs(ClassRegistry& classes);

}  // namespace rail::battle
