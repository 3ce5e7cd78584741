#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeDynamicValues(ClassRegistry& classes);  // with the next
void DescribeCollections(ClassRegistry& classes);

}  // namespace rail::as3r
