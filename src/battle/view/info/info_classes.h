/*
 * Declares the one call that registers the battle's info widgets.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeBattleInfos(ClassRegistry& classes);

}  // namespace rail::battle
