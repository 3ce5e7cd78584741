#include "core/describe.h"

#include "base/registry/class_registry.h"
#include "core/util/util_classes.h"

namespace rail {

void DescribeCore(ClassRegistry& classes) { classes.Include(DescribeUtilities); }

}  // namespace rail
