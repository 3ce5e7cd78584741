/*
 * Declares the function that registers the dispelling buffs in a class registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeDispels(ClassRegistry& classes);

}  // namespace rail::battle
