/*
 * Declares the function that describes the grids to a class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeGrids(ClassRegistry& classes);

}  // namespace rail::ui
