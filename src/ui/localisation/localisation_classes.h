/*
 * Declares the function that enters the localisation classes in a ClassRegistry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeLocalisation(ClassRegistry& classes);

}  // namespace rail::ui
