#pragma once

namespace rail {

class ClassRegistry;

void DescribeFramework(ClassRegistry& classes);

}  // namespace rail
