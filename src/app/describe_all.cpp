#include "app/describe_all.h"

#include "app/start/start_classes.h"
#include "base/registry/class_registry.h"
#include "battle/describe.h"
#include "core/describe.h"
#include "data/describe_data.h"
#include "devtools/describe.h"
#include "engine/describe.h"
#include "framework/describe.h"
#include "home/describe.h"
#include "minigames/describe.h"
#include "online/describe.h"
#include "resources/describe.h"
#include "script/describe.h"
#include "story/describe.h"
#include "train/describe.h"
#include "ui/describe.h"

namespace rail {

void DescribeAll(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeData);
    classes.Include(DescribeUi);
    classes.Include(DescribeCore);
    classes.Include(DescribeFramework);
    classes.Include(DescribeResources);
    classes.Include(DescribeBattle);
    classes.Include(DescribeTrain);
    classes.Include(DescribeHome);
    classes.Include(DescribeScript);
    classes.Include(DescribeDevtools);
    classes.Include(DescribeOnline);
    classes.Include(DescribeMinigames);
    classes.Include(DescribeStory);
    classes.Include(DescribeStart);
}

}  // namespace rail
