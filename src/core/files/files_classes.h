#pragma once

namespace rail {

class ClassRegistry;

// Registers the file, hash and archive tools for scripts.
void DescribeFiles(ClassRegistry& classes);

}  // namespace rail
