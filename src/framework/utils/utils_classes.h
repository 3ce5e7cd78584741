/*
 * Declares the entry point that describes the utility classes to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeUtils(ClassRegistry& classes);

}  // namespace rail
