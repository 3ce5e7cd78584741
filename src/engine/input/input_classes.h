/*
 * Declares the function that registers the input classes; the registry is only forward declared,
 * which keeps its header out.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeInput(ClassRegistry& classes);

}  // namespace rail::engine
