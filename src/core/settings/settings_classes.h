#pragma once

namespace rail {

class ClassRegistry;

void DescribeSettings(ClassRegistry& classes);

}  // namespace rail
