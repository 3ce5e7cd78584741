#include "resources/describe.h"

#include "base/registry/class_registry.h"
#include "resources/loading/loading_classes.h"

namespace rail {

void DescribeResources(ClassRegistry& classes) { classes.Include(DescribeLoading); }

}  // namespace rail
