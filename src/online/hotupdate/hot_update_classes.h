/*
 * Declares the function that registers the hot update's classes for scripts.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribeHotUpdate(ClassRegistry& classes);

}  // namespace rail::online
