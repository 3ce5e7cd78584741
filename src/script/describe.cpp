/*
 * Registers the script layer's classes through a single entry point, which passes the describing
 * function of each subsystem to the registry in turn.
 */
#include "script/describe.h"

#include "base/registry/class_registry.h"
#include "script/access/access_classes.h"
#include "script/bytes/bytes_classes.h"
#include "script/containers/container_classes.h"
#include "script/dynamic/dynamic_classes.h"
#include "script/events/event_classes.h"
#include "script/expressions/expressions_classes.h"
#include "script/files/files_classes.h"
#include "script/library/geometry_classes.h"
#include "script/library/library_classes.h"
#include "script/logic/logic_classes.h"
#include "script/net/net_classes.h"
#include "script/vm/machine_classes.h"

namespace rail {

// Nothing is discovered automatically: a new group of script classes needs its header above and
// its own line here. `Include` receives the functions themselves, so don't call them in this list.
void DescribeScript(ClassRegistry& classes) {
    classes.Include(DescribeContainers);
    classes.Include(as3r::DescribeDynamicValues);
    classes.Include(as3r::DescribeAccess);
    classes.Include(as3r::DescribeEvents);
    classes.Include(as3r::DescribeBytes);
    classes.Include(as3r::DescribeFiles);
    classes.Include(as3r::DescribeLibrary);
    classes.Include(as3r::DescribeGeometry);
    classes.Include(as3r::DescribeNet);
    classes.Include(gs::DescribeScriptMachine);
    classes.Include(as3r::DescribeExpressions);
    classes.Include(logic::DescribeLogic);
}

}  // namespace rail
