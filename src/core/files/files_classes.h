#pragma once

namespace rail {

class ClassRegistry;

// Files, digests and archives for scripts.
void DescribeFiles(ClassRegistry& classes);

}  // namespace rail
