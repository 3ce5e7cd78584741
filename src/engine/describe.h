#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

// Registers the engine's classes for scripts, templates and the console. Each folder lists its own.
void DescribeEngine(ClassRegistry& classes);

}  // namespace rail::engine
