/*
 * Declares the call that adds the geometry classes to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeGeometry(ClassRegistry& classes);

}  // namespace rail::as3r
