/*
 * Declares the entry point that describes the audio classes to a registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeAudio(ClassRegistry& classes);

}  // namespace rail::ui
