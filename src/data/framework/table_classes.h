#pragma once

namespace rail {

class ClassRegistry;

// Factories with their kinds and columns, as scripts, editors and exporters see them.
void DescribeTables(ClassRegistry& classes);

}  // namespace rail
