/*
 * Gathers the class descriptions of the engine and of each resource area into one registry. It
 * keeps no state of its own.
 */
#include "resources/describe.h"

#include "base/registry/class_registry.h"
#include "engine/describe.h"
#include "resources/archives/jab_records.h"
#include "resources/effects/effects_classes.h"
#include "resources/loading/loading_classes.h"
#include "resources/lod/lod_classes.h"
#include "resources/scenes/scene_render_settings.h"
#include "resources/scenes/scenes_classes.h"
#include "resources/tools/tools_classes.h"

namespace rail {

void DescribeResources(ClassRegistry& classes) {
    // Include receives the function itself, not its result, so the registry is what calls it. A
    // new resource area needs its own line here.
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeArchives);
    classes.Include(DescribeLoading);
    classes.Include(DescribeLod);
    classes.Include(DescribeEffects);
    classes.Include(DescribeTools);
    classes.Include(DescribeSceneRenderSettings);
    classes.Include(DescribeScenes);
}

}  // namespace rail
