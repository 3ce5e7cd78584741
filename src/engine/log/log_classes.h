/*
 * Declares the function that adds the log to a class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeLog(ClassRegistry& classes);

}  // namespace rail::engine
