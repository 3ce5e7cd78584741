#include "engine/describe.h"

namespace rail::engine {

// In the order of the folders: a class comes after its base.
void DescribeEngine(ClassRegistry& classes) { DescribeEnginePlatform(classes); }

}  // namespace rail::engine
