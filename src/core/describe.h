/*
 * Declares the entry point that describes all listed core classes.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeCore(ClassRegistry& classes);

}  // namespace rail
