#pragma once

namespace rail {

class ClassRegistry;

// Makes the classes and enumerations that records/ describes known by name. Records can be read
// only after that.
void DescribeRecords(ClassRegistry& classes);

// The products that only keep their record; once `Product` is described.
void DescribeRecordKeepers(ClassRegistry& classes);

}  // namespace rail
