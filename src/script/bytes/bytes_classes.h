/*
 * Declares the single call that registers the byte classes for scripts.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::as3r {

void DescribeBytes(ClassRegistry& classes);

}  // namespace rail::as3r
