#pragma once

namespace rail {

class ClassRegistry;

// Registers the bus, and the services that scripts reach without going through it.
void DescribeBus(ClassRegistry& classes);
void DescribeManagerNames(ClassRegistry& classes);  // ManagerName.UIManager is "UIManager"

}  // namespace rail
