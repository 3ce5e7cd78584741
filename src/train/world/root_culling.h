#pragma once

#include "engine/scene/scene_manager.h"
#include "resources/lod/go_culling_watcher.h"

// Hands the scenery of the train map and of its chunks to distance culling. The root's name decides how: the ground is
// always loaded, and mountains show from further away.

namespace rail::train {

void StrategyActive(engine::GameObject& root, GOCullingWatcher& watcher, GOCullingWatcher::Watching watching);
void WatchRoots(const engine::Scene& scene, GOCullingWatcher& watcher, const GOCullingWatcher::Watching& watching);

}  // namespace rail::train
