/*
 * Declares the function through which the leader card and chain buffs are described to the class
 * registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeLeaderAndChainBuffs(ClassRegistry& classes);

}  // namespace rail::battle
