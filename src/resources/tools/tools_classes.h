/*
 * Declares the function that describes the tool classes to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeTools(ClassRegistry& classes);

}  // namespace rail
