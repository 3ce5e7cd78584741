/*
 * Declares one function that takes the registry by reference, so a forward declaration suffices.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeMedia(ClassRegistry& classes);

}  // namespace rail::ui
