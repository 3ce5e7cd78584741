/*
 * Declares the single entry point that describes the resource classes to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeResources(ClassRegistry& classes);

}  // namespace rail
