#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribeServer(ClassRegistry& classes);

}  // namespace rail::online
