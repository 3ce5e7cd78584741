#include "engine/describe.h"

#include "engine/math/math_classes.h"

namespace rail::engine {

// In the order of the folders: a class comes after its base.
void DescribeEngine(ClassRegistry& classes) { DescribeMath(classes); }

}  // namespace rail::engine
