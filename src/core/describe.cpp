/*
 * Collects the descriptions of the core classes by handing the registry one describing function
 * per area, in a fixed order. A new area has to be listed here to be reached through this
 * function.
 */
#include "core/describe.h"

#include "base/registry/class_registry.h"
#include "core/bus/bus_classes.h"
#include "core/files/files_classes.h"
#include "core/hotpatch/hotpatch_classes.h"
#include "core/platform/platform_classes.h"
#include "core/settings/sdk_runtime_setting.h"
#include "core/settings/settings_classes.h"
#include "core/util/util_classes.h"

namespace rail {

void DescribeCore(ClassRegistry& classes) {
    classes.Include(DescribeUtilities);
    classes.Include(DescribeBus);
    classes.Include(DescribeFiles);
    classes.Include(DescribePlatform);
    classes.Include(DescribeSettings);
    classes.Include(DescribeSdkRuntimeSetting);
    classes.Include(DescribeHotPatch);
}

}  // namespace rail
