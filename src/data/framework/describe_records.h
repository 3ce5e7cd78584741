#pragma once

namespace rail {

class ClassRegistry;

// Registers the classes and enums generated from records/. Must run before any record is read.
void DescribeRecords(ClassRegistry& classes);

// Registers the products that only hold their record and have no hand-written class.
void DescribePlainProducts(ClassRegistry& classes);

}  // namespace rail
