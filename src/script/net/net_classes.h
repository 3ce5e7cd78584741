#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeNet(ClassRegistry& classes);

}  // namespace rail::as3r
