#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeAnimation(ClassRegistry& classes);

}  // namespace rail::engine
