#pragma once

namespace rail {

class ClassRegistry;

// Registers the classes of every room.
void DescribeAll(ClassRegistry& classes);

}  // namespace rail
