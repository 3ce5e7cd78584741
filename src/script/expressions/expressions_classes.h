#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeExpressions(ClassRegistry& classes);

}  // namespace rail::as3r
