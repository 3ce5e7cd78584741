#pragma once

namespace rail {

class ClassRegistry;

// Registers the behaviours of the built-in scenes.
void DescribeStart(ClassRegistry& classes);

}  // namespace rail
