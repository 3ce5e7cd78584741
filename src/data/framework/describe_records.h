#pragma once

namespace rail {

class ClassRegistry;

// Makes the classes and enumerations that records/ describes known by name. Records can be read
// only after that.
void DescribeRecords(ClassRegistry& classes);

// And the products that only keep their record, which need no code but their kind's line.
void DescribePlainProducts(ClassRegistry& classes);

}  // namespace rail
