/*
 * Declares the function that registers the physics types with a class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribePhysics(ClassRegistry& classes);

}  // namespace rail::engine
