/*
 * Declares the single entry point through which the battle works on a class registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeBattle(ClassRegistry& classes);

}  // namespace rail
