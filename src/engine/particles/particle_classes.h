/*
 * Declares the function that registers the particle types with a class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeParticles(ClassRegistry& classes);

}  // namespace rail::engine
