#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "base/object/object.h"
#include "engine/time/routine.h"
#include "resources/scenes/scene_info.h"

namespace rail {

// Loads and unloads scenes for the component bus, one record for each; restores a scene's render
// settings when it becomes the active one; decides after each unloaded scene whether to collect what
// no one uses. What goes wrong is an error line and a callback with the status that says so.
class ScenePool : public Object {
public:
    ScenePool();
    ~ScenePool() override;

    SceneInfo* GetSceneInfo(std::string_view iSceneName) const;  // null when there is none
    SceneInfo* ActivatedSceneInfo() const;
    std::size_t Count() const { return _sceneCaches.size(); }

    // Before a single load all other scenes go that aren't to remain; before an additive one those that
    // were added. What is loaded already, or on its way, is refused.
    engine::Routine LoadSceneAsync(String iSceneName, SceneLoadOptions iOptions, SceneLoaded iOnLoaded,
                                   SceneLoadProgress iOnProgressed = {}, SceneUnloaded iOnUnloaded = {},
                                   ScenePreLoad iOnPreLoad = {});
    bool LoadSceneSync(std::string_view iSceneName, const SceneLoadOptions& iOptions, const SceneLoaded& iOnLoaded,
                       SceneUnloaded iOnUnloaded = {}, const ScenePreLoad& iOnPreLoad = {});
    engine::Routine UnloadSceneAsync(String iSceneName, SceneUnloaded iOnUnloaded = {});
    engine::Routine UnloadAllRemainsScenes();
    void ResetAllRemainsScenes();
    void ActivateScene(const SceneInfo& iSceneInfo);

    static bool IsLowMemoryDevice();
    static float GetUnloadWeight(std::string_view sceneName);
    void UnloadUnusedAssets();

private:
    void PreLoad(SceneInfo& info, const ScenePreLoad& iOnPreLoad);
    SceneInfo* AddSceneInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions);
    void RemoveSceneInfo(const SceneInfo& iSceneInfo, SceneLoadStatus iStatus);
    SceneInfo* Find(const engine::Scene& scene) const;
    void OnSceneLoaded(engine::Scene& scene);
    void OnActiveSceneChanged(const engine::Scene& current);
    void OnSceneUnloaded(engine::Scene& scene);
    void RestoreRenderSettings(std::string_view iSceneName);
    engine::Routine UnloadScenes(std::function<bool(const SceneInfo&)> goes);
    engine::Routine Unload(Ref<SceneInfo> info);

    std::vector<std::unique_ptr<SceneInfo>> _sceneCaches;  // in the order they were added
    float _unloadCnt = 0;                                  // grows with every unloaded scene by its weight
};

}  // namespace rail
