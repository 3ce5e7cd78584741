/*
 * Declares the function that registers the team class for scripts.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeTeams(ClassRegistry& classes);

}  // namespace rail::battle
