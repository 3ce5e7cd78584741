#pragma once

namespace rail {

class ClassRegistry;

// Registers the bus, and the services that scripts reach without going through it.
void DescribeBus(ClassRegistry& classes);

}  // namespace rail
