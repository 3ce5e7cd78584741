#pragma once

namespace rail {

class ClassRegistry;

// Registers factories, kinds and columns for scripts, editors and exporters.
void DescribeTables(ClassRegistry& classes);

}  // namespace rail
