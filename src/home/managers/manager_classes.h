/*
 * Declares the entry point that registers the home's character managers.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::home {

void DescribeCharacterManagers(ClassRegistry& classes);

}  // namespace rail::home
