#pragma once

namespace rail {

class ClassRegistry;

// The bus, and the services that scripts reach without it.
void DescribeBus(ClassRegistry& classes);
void DescribeManagerNames(ClassRegistry& classes);  // ManagerName.UIManager is "UIManager"

}  // namespace rail
