#pragma once

namespace rail {

class ClassRegistry;

// Exposes the engine's individual quality settings to scripts.
void DescribeQuality(ClassRegistry& classes);

}  // namespace rail
