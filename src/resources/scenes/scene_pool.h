#pragma once

#include <cstdint>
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
    SceneInfo* GetSceneInfo(std::int32_t iBuildIndex) const;
    SceneInfo* ActivatedSceneInfo() const;
    std::size_t Count() const { return _sceneCaches.size(); }

    // Before a single load all other scenes go, before an additive one those that were added and aren't to
    // remain. What is loaded already, or on its way, is refused.
    engine::Routine LoadSceneAsync(String iSceneName, SceneLoadOptions iOptions, SceneLoaded iOnLoaded,
                                   SceneLoadProgress iOnProgressed = {}, SceneUnloaded iOnUnloaded = {},
                                   ScenePreLoad iOnPreLoad = {});
    bool LoadSceneSync(std::string_view iSceneName, const SceneLoadOptions& iOptions, const SceneLoaded& iOnLoaded,
                       SceneUnloaded iOnUnloaded = {}, const ScenePreLoad& iOnPreLoad = {});
    // The callback takes the place of the one that the scene was loaded with. It comes once: when the scene is
    // gone, or at once if it can't go, because it isn't loaded yet or is the last one.
    engine::Routine UnloadSceneAsync(String iSceneName, SceneUnloaded iOnUnloaded = {});
    engine::Routine UnloadSceneAsync(std::int32_t iBuildIndex, SceneUnloaded iOnUnloaded = {});
    engine::Routine UnloadAllRemainsScenes();
    void ResetAllRemainsScenes();
    void ActivateScene(const SceneInfo& iSceneInfo);

    static bool IsLowMemoryDevice();
    static float GetUnloadWeight(std::string_view sceneName);
    void UnloadUnusedAssets();

private:
    SceneInfo* AddSceneInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions);
    void RemoveSceneInfo(const SceneInfo& iSceneInfo);
    SceneInfo* Find(const engine::Scene& scene) const;
    SceneInfo* FindById(std::int64_t poolEntityId) const;
    void Refuse(std::int64_t poolEntityId);
    void PreLoad(SceneInfo& info, const ScenePreLoad& iOnPreLoad);
    void OnSceneLoaded(engine::Scene& scene, engine::LoadMode mode);
    void OnActiveSceneChanged(const engine::Scene& current);
    void OnSceneUnloaded(engine::Scene& scene);
    void RestoreRenderSettings(std::string_view iSceneName);
    engine::Routine UnloadScenes(std::function<bool(const SceneInfo&)> goes);
    engine::Routine Unload(std::int64_t poolEntityId, SceneUnloaded iOnUnloaded = {});

    // In the order they were added. Records serve again for other scenes, so what waits for one keeps its id.
    std::vector<std::unique_ptr<SceneInfo>> _sceneCaches;
    float _unloadCnt = 0;  // grows with every unloaded scene by its weight
};

}  // namespace rail
