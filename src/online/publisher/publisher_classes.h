/*
 * Declares a function over a `ClassRegistry`, which is only forward-declared, so includers don't
 * need its header.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribePublisher(ClassRegistry& classes);

}  // namespace rail::online
