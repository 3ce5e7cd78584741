/*
 * Declares one function over a ClassRegistry that is only forward-declared.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribePlatform(ClassRegistry& classes);

}  // namespace rail::engine
