#pragma once

namespace rail {

class ClassRegistry;

// The behaviours of the program's own scenes.
void DescribeStart(ClassRegistry& classes);

}  // namespace rail
