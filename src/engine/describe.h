#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

// What scripts, templates and the console may see of the engine: each folder lists its own classes.
void DescribeEngine(ClassRegistry& classes);

}  // namespace rail::engine
