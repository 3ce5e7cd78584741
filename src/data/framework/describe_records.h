#pragma once

namespace rail {

class ClassRegistry;

// Makes the classes and enumerations that records/ describes known by name. Records can be read
// only after that.
void DescribeRecords(ClassRegistry& classes);

}  // namespace rail
