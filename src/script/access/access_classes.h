/*
 * Declares a function that takes the class registry by reference, so a forward declaration
 * suffices.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeAccess(ClassRegistry& classes);

}  // namespace rail::as3r
