/*
 * Declares the function that registers the notice classes in a given registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeNotices(ClassRegistry& classes);

}  // namespace rail::ui
