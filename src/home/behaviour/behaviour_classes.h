/*
 * Declares the function that describes the behaviour tree classes to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::home {

void DescribeBehaviourTrees(ClassRegistry& classes);

}  // namespace rail::home
