/*
 * Declares the call that adds the library classes to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeLibrary(ClassRegistry& classes);

}  // namespace rail::as3r
