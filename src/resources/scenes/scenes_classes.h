/*
 * Declares the function that describes the scene classes to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeScenes(ClassRegistry& classes);

}  // namespace rail
