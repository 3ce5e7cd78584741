/*
 * Declares the single call that registers all the layout classes.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeLayout(ClassRegistry& classes);

}  // namespace rail::engine
