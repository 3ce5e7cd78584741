#pragma once

namespace rail {

class Class;
class ClassRegistry;
class Value;

// The class of any value but null, numbers and texts included; null throws NullReference.
const Class& ClassOf(const Value& value);

void DescribeValueClasses(ClassRegistry& classes);

}  // namespace rail
