#include "online/describe.h"

#include "base/registry/class_registry.h"
#include "online/download/download_classes.h"
#include "online/hotpatch/patch_classes.h"
#include "online/hotupdate/hot_update_classes.h"

namespace rail {

void DescribeOnline(ClassRegistry& classes) {
    classes.Include(online::DescribePatches);
    classes.Include(online::DescribeDownloads);
    classes.Include(online::DescribeHotUpdate);
}

}  // namespace rail
