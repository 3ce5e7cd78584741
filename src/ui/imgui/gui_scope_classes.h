/*
 * Declares the function that enters the GUI scopes in a ClassRegistry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeGuiScopes(ClassRegistry& classes);

}  // namespace rail::ui
