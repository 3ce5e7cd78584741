/*
 * Declares the entry point that registers the LOD-related classes by name.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeLod(ClassRegistry& classes);

}  // namespace rail
