/*
 * Declares the function that registers the spline types with a class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeSplines(ClassRegistry& classes);

}  // namespace rail::engine
