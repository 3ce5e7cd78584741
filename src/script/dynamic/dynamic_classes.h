#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeDynamicValues(ClassRegistry& classes);  // includes the next one
void DescribeCollections(ClassRegistry& classes);

}  // namespace rail::as3r
