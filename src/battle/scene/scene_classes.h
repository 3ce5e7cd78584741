/*
 * Declares the function that registers the battle scene's classes.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeBattleScene(ClassRegistry& classes);

}  // namespace rail
