#include "online/describe.h"

#include "base/registry/class_registry.h"
#include "online/download/download_classes.h"
#include "online/hotpatch/patch_classes.h"

namespace rail {

void DescribeOnline(ClassRegistry& classes) {
    classes.Include(online::DescribePatches);
    classes.Include(online::DescribeDownloads);
}

}  // namespace rail
