/*
 * Declares the function that adds the platform classes to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribePlatform(ClassRegistry& classes);

}  // namespace rail
