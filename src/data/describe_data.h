#pragma once

namespace rail {

class ClassRegistry;

// Registers this room's classes, including the records.
void DescribeData(ClassRegistry& classes);

}  // namespace rail
