#pragma once

namespace rail {

class ClassRegistry;

void DescribeBattleUnits(ClassRegistry& classes);

}  // namespace rail
