/*
 * Gathers the train module's class descriptions under one call: the registry is handed the
 * describers of the resources and the interface, which lie outside this module, and then those of
 * its own folders.
 */
#include "train/describe.h"

#include "base/registry/class_registry.h"
#include "resources/describe.h"
#include "ui/describe.h"

namespace rail {

void DescribeTrain(ClassRegistry& classes) {
    classes.Include(DescribeResources);
    classes.Include(DescribeUi);
    classes.Include(train::DescribeBodies);
    classes.Include(train::DescribeCameras);
    classes.Include(train::DescribeCoaches);
    classes.Include(train::DescribeEnvironment);
    classes.Include(train::DescribeRouteEvents);
    classes.Include(train::DescribeScenery);
    classes.Include(train::DescribeTouch);
    classes.Include(train::DescribeTrainManager);
    classes.Include(train::DescribeWorld);
}

}  // namespace rail
