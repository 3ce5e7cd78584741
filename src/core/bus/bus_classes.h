#pragma once

namespace rail {

class ClassRegistry;

// The bus, and the services that scripts reach without it.
void DescribeBus(ClassRegistry& classes);

}  // namespace rail
