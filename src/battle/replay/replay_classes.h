#pragma once

namespace rail {

class ClassRegistry;

void DescribeBattleReplay(ClassRegistry& classes);

}  // namespace rail
