#pragma once

namespace rail {

class ClassRegistry;

// The classes of every room.
void DescribeAll(ClassRegistry& classes);

}  // namespace rail
