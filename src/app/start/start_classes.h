#pragma once

namespace rail {

class ClassRegistry;

// Registers the behaviours of the built-in scenes.
void DescribeStart(ClassRegistry& classes);
void DescribeManagerNames(ClassRegistry& classes);  // ManagerName.UIManager is "UIManager"

}  // namespace rail
