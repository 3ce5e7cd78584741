/*
 * Declares the function that adds the minigame classes to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeMinigames(ClassRegistry& classes);

}  // namespace rail
