/*
 * Declares the one call that enters the file classes in a ClassRegistry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeFiles(ClassRegistry& classes);

}  // namespace rail::as3r
