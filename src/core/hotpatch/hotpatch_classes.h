/*
 * Declares the function that adds the HotPatch class to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeHotPatch(ClassRegistry& classes);

}  // namespace rail
