#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeCards(ClassRegistry& classes);
void DescribeLeaderCardConditions(ClassRegistry& classes);  // the kinds; part of the above

}  // namespace rail::battle
