/*
 * Declares the call that registers the utility classes for scripts.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeUtilities(ClassRegistry& classes);

}  // namespace rail
