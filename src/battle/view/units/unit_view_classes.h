/*
 * Declares the call that takes a class registry for the unit views.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeUnitViews(ClassRegistry& classes);

}  // namespace rail::battle
