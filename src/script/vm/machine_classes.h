#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::gs {

void DescribeScriptMachine(ClassRegistry& classes);

}  // namespace rail::gs
