/*
 * Declares the registration of the time classes; a forward declaration of the registry suffices.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeTime(ClassRegistry& classes);

}  // namespace rail::engine
