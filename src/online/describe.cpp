/*
 * Gathers the class descriptions of the online modules in one registry.
 */
#include "online/describe.h"

#include "base/registry/class_registry.h"
#include "online/analytics/analytics_classes.h"
#include "online/download/download_classes.h"
#include "online/hotpatch/patch_classes.h"
#include "online/hotupdate/hot_update_classes.h"
#include "online/payment/payment_classes.h"
#include "online/publisher/publisher_classes.h"
#include "online/sdk/sdk_classes.h"
#include "online/server/server_classes.h"

namespace rail {

void DescribeOnline(ClassRegistry& classes) {
    // The functions are passed to the registry and not called here. A new module must be added to
    // this list, or its classes won't be registered through this entry point.
    classes.Include(online::DescribePatches);
    classes.Include(online::DescribeDownloads);
    classes.Include(online::DescribeServer);
    classes.Include(online::DescribeSdk);
    classes.Include(online::DescribePayment);
    classes.Include(online::DescribePublisher);
    classes.Include(online::DescribeAnalytics);
    classes.Include(online::DescribeHotUpdate);
}

}  // namespace rail
