#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeUi(ClassRegistry& classes);

}  // namespace rail::engine
