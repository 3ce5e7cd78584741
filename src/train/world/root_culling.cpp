/*
 * Decides for each root object of a scene whether its meshes are loaded at once or its objects go
 * to a distance-culling watcher. A small table of root names makes the choice and can set an extra
 * view distance; roots outside the table are culled with the caller's settings. A predicate handed
 * to the watcher picks the objects to cull as one unit.
 */
#include "train/world/root_culling.h"

#include <algorithm>

#include "core/bus/peers.h"
#include "core/util/util.h"
#include "engine/animation/animator.h"
#include "engine/particles/particle_system.h"
#include "engine/render/lod_group.h"
#include "engine/render/mesh_renderer.h"
#include "resources/lod/vjm_loader_group.h"
#include "resources/lod/vjm_simple_mesh.h"
#include "train/environment/weather.h"

namespace rail::train {

namespace {

struct RootStrategy {
    std::string_view name;
    float extraDistance;  // added to the view distance; negative for a root that is never culled
};

constexpr RootStrategy rootStrategies[] = {
    {.name = "Splines", .extraDistance = -1},      {.name = "Canvas", .extraDistance = -1},
    {.name = "EventSystem", .extraDistance = -1},  {.name = "00_Terrain", .extraDistance = -1},
    {.name = "Base", .extraDistance = -1},         {.name = "03_Mountains_shan", .extraDistance = 3500},
    {.name = "0000_HSSWZONE", .extraDistance = 0}, {.name = "BigMap", .extraDistance = -1},
};

template <class... T>
bool HasAnyOf(const engine::GameObject& object) {
    return (... || (object.GetComponent<T>() != nullptr));
}

bool IsCulledAsAWhole(engine::GameObject& object) {
    if (object.name == RainbowController::rainbowName) return false;  // which has a distance of its own
    const auto* mesh = object.GetComponent<VJMSimpleMesh>();
    const auto* group = object.GetComponent<VJMLoaderGroup>();
    // An object marked artState counts even while it is inactive; the component test below accepts
    // active objects only.
    if ((mesh != nullptr && mesh->artState) || (group != nullptr && group->artState)) return true;
    return object.IsActiveSelf() && HasAnyOf<engine::ParticleSystem, engine::SkinnedMeshRenderer, engine::MeshRenderer,
                                             engine::Animator, engine::LODGroup>(object);
}

void LoadAllMeshes(engine::GameObject& root) {
    // The key names the train map even when the root belongs to a chunk, so it differs from the
    // key that SliceSceneManager releases along with that chunk.
    const String key("#", TrainScenes::TRAIN_MAP_SCENE_NAME());
    for (VJMLoaderGroup* group : Util::FindScriptsInAllChildren<VJMLoaderGroup>(root)) {
        group->gcKey = key;
        group->Execute(false);
        group->Owner().SetActive(true);
    }
    // With a loader group on the root itself, the simple meshes below are not executed separately.
    if (HasAnyOf<VJMLoaderGroup>(root)) return;
    for (VJMSimpleMesh* mesh : Util::FindScriptsInAllChildren<VJMSimpleMesh>(root)) {
        mesh->gcKey = key;
        mesh->Execute(0);
        mesh->Owner().SetActive(true);
    }
}

}  // namespace

void StrategyActive(engine::GameObject& root, GOCullingWatcher& watcher, GOCullingWatcher::Watching watching) {
    const auto* strategy = std::ranges::find(rootStrategies, root.name.View(), &RootStrategy::name);
    const bool isNamed = strategy != std::end(rootStrategies);
    // A negative distance loads the root even if it is inactive, whereas a root meant for culling
    // is skipped while inactive.
    if (isNamed && strategy->extraDistance < 0) {
        LoadAllMeshes(root);
    } else if (root.IsActiveSelf()) {
        // `watching` is a copy, so the offset holds for this root alone: 03_Mountains_shan gets
        // 3500, and an unlisted root keeps the caller's value.
        if (isNamed) watching.enableDisOffset = strategy->extraDistance;
        watcher.AddGORecursive(root, IsCulledAsAWhole, true, watching);
    }
}

void WatchRoots(const engine::Scene& scene, GOCullingWatcher& watcher, const GOCullingWatcher::Watching& watching) {
    // By index: activating an object may add roots.
    for (std::size_t i = 0; i < scene.Roots().size(); ++i) StrategyActive(*scene.Roots()[i], watcher, watching);
}

}  // namespace rail::train
