#pragma once

namespace rail {

class ClassRegistry;

void DescribeDevtools(ClassRegistry& classes);

}  // namespace rail
