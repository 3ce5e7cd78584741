/*
 * Declares the function that registers the panel classes for scripts.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribePanels(ClassRegistry& classes);

}  // namespace rail::ui
