#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeCards(ClassRegistry& classes);
// Parts of the above.
void DescribeCardSystem(ClassRegistry& classes);
void DescribeLeaderCardConditions(ClassRegistry& classes);  // the kinds

}  // namespace rail::battle
