#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeUi(ClassRegistry& classes);
void DescribeControls(ClassRegistry& classes);
void DescribeGui(ClassRegistry& classes);

}  // namespace rail::engine
