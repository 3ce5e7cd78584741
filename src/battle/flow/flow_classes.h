#pragma once

namespace rail {

class ClassRegistry;

void DescribeBattleFlow(ClassRegistry& classes);

}  // namespace rail
