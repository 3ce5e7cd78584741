/*
 * Declares the function that registers the loading classes for scripts.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeLoading(ClassRegistry& classes);

}  // namespace rail
