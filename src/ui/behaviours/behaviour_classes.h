/*
 * Declares the registration function; a forward declaration of ClassRegistry is enough for a
 * reference.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeBehaviours(ClassRegistry& classes);

}  // namespace rail::ui
