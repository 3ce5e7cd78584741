/*
 * Declares the one function that registers the skeleton types.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeSkeleton(ClassRegistry& classes);

}  // namespace rail::engine
