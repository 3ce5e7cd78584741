/*
 * Declares the function that adds the network classes to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeNet(ClassRegistry& classes);

}  // namespace rail::engine
