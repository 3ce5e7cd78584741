/*
 * Declares the function that registers the logic classes by name.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::logic {

void DescribeLogic(ClassRegistry& classes);

}  // namespace rail::logic
