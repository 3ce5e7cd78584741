/*
 * Declares one function that takes a class registry to fill.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeEffects(ClassRegistry& classes);

}  // namespace rail
