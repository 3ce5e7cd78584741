#pragma once

namespace rail {

class ClassRegistry;

void DescribeContainers(ClassRegistry& classes);

}  // namespace rail
