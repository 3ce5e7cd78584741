#include "resources/describe.h"

#include "base/registry/class_registry.h"
#include "resources/scenes/scene_render_settings.h"

namespace rail {

void DescribeResources(ClassRegistry& classes) { classes.Include(DescribeSceneRenderSettings); }

}  // namespace rail
