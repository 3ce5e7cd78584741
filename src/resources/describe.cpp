#include "resources/describe.h"

#include "base/registry/class_registry.h"
#include "resources/lod/lod_classes.h"

namespace rail {

void DescribeResources(ClassRegistry& classes) { classes.Include(DescribeLod); }

}  // namespace rail
