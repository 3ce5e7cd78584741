/*
 * Fills, matches and resets the pool's entry for one scene, which starts with just the requested
 * name and gets the rest from the engine's scene.
 */
#include "resources/scenes/scene_info.h"

namespace rail {

void SceneInfo::SetLoadInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions) {
    SceneName = iSceneName;
    Options = iOptions;
}

void SceneInfo::UpdateScene(engine::Scene& iTarget) {
    Target = iTarget;
    // An index that is already known is kept, while name and path are overwritten.
    if (BuildIndex < 0) BuildIndex = iTarget.buildIndex;
    SceneName = iTarget.name;
    Path = iTarget.path;
}

void SceneInfo::Clear() {
    BuildIndex = -1;
    SceneName = nullptr;
    Path = nullptr;
    Options = {};
    isEngineActive = isAbandoned = false;
    load = nullptr;
    Target = nullptr;
    OnLoaded = nullptr;
    OnUnLoaded = nullptr;
    SetPoolEntityId(-1);
}

bool SceneInfo::IsOf(const engine::Scene& scene) const {
    // Two known indices settle it: 3 against 4 is no match, even with equal names.
    if (scene.buildIndex >= 0 && BuildIndex >= 0) return BuildIndex == scene.buildIndex;
    if (!scene.path.IsNullOrEmpty() && !Path.IsNullOrEmpty()) return Path == scene.path;
    return !scene.name.IsNullOrEmpty() && SceneName == scene.name;
}

}  // namespace rail
