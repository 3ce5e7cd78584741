#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeCardAI(ClassRegistry& classes);
// The lists of kinds that it includes.
void DescribeCardAIConditions(ClassRegistry& classes);
void DescribeCardAILogicNodes(ClassRegistry& classes);

}  // namespace rail::battle
