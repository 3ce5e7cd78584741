/*
 * Declares the function that registers the tween types with a class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeTween(ClassRegistry& classes);

}  // namespace rail::engine
