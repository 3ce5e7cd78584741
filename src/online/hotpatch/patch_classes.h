#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribePatches(ClassRegistry& classes);

}  // namespace rail::online
