#pragma once

namespace rail {

class ClassRegistry;

void DescribeBattleLevels(ClassRegistry& classes);

}  // namespace rail
