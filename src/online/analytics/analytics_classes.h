/*
 * Declares the function that registers the analytics classes.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribeAnalytics(ClassRegistry& classes);

}  // namespace rail::online
