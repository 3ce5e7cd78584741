/*
 * Declares the function that adds the text classes to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeText(ClassRegistry& classes);

}  // namespace rail::engine
