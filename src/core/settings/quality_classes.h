#pragma once

namespace rail {

class ClassRegistry;

// What scripts set of the engine's quality beyond the levels that players choose.
void DescribeQuality(ClassRegistry& classes);

}  // namespace rail
