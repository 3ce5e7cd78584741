/*
 * Declares the function that registers the maths classes.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeMath(ClassRegistry& classes);

}  // namespace rail::engine
