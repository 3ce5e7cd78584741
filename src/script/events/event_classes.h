#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeEvents(ClassRegistry& classes);

}  // namespace rail::as3r
