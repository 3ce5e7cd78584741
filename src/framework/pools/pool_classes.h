/*
 * Declares the function that adds the pool classes to a registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribePools(ClassRegistry& classes);

}  // namespace rail
