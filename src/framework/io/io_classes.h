/*
 * Declares one function over a class registry, whose forward declaration suffices here.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeIo(ClassRegistry& classes);

}  // namespace rail
