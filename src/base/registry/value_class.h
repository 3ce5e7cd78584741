#pragma once

namespace rail {

class Class;
class ClassRegistry;
class Value;

// Returns the class of any value, including numbers and strings. Throws NullReferenceException for null.
const Class& ClassOf(const Value& value);

void DescribeValueClasses(ClassRegistry& classes);

}  // namespace rail
