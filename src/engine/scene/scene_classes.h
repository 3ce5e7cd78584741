/*
 * Declares the single entry point that registers the scene classes.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeScene(ClassRegistry& classes);

}  // namespace rail::engine
