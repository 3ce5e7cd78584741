#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribeDownloads(ClassRegistry& classes);

}  // namespace rail::online
