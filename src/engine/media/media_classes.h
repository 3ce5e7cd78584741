/*
 * Declares the registration of the media classes. A forward declaration of ClassRegistry is enough
 * for a reference.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeMedia(ClassRegistry& classes);

}  // namespace rail::engine
