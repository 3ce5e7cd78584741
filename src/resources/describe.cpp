#include "resources/describe.h"

#include "base/registry/class_registry.h"
#include "resources/archives/jab_records.h"

namespace rail {

void DescribeResources(ClassRegistry& classes) { classes.Include(DescribeArchives); }

}  // namespace rail
