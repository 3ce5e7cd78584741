#pragma once

namespace rail {

class ClassRegistry;

// What scripts and files may know of this room's classes, records included.
void DescribeData(ClassRegistry& classes);

}  // namespace rail
