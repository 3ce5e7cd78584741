#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeUIBase(ClassRegistry& classes);  // include it before registering a component

}  // namespace rail::ui
