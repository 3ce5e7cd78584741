#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "base/object/object.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/time/routine.h"
#include "resources/scenes/scene_info.h"

namespace rail {

// Loads and unloads scenes for the bus. It restores a scene's render settings when the scene becomes active, and
// decides after each unload whether to collect unused assets. Failures are logged and passed to the callback as a
// status.
class ScenePool : public Object {
public:
    ScenePool();
    ~ScenePool() override;

    SceneInfo* GetSceneInfo(std::string_view iSceneName) const;  // null if unknown
    SceneInfo* GetSceneInfo(std::int32_t iBuildIndex) const;
    SceneInfo* ActivatedSceneInfo() const;
    std::size_t Count() const { return _sceneCaches.size(); }
    const std::vector<std::unique_ptr<SceneInfo>>& SceneCaches() const { return _sceneCaches; }
    // True from the start of a single-mode load until its scene is loaded. The next such load waits for it.
    bool IsChangeUnderWay() const;
    String NextScene() const;  // the scene that a single-mode load is loading, or null

    // A single load first unloads all other scenes; an additive load unloads the additive scenes not marked `remains`.
    // A scene that is already loaded or loading is refused.
    engine::Routine LoadSceneAsync(String iSceneName, SceneLoadOptions iOptions, SceneLoaded iOnLoaded,
                                   SceneLoadProgress iOnProgressed = {}, SceneUnloaded iOnUnloaded = {},
                                   ScenePreLoad iOnPreLoad = {});
    bool LoadSceneSync(std::string_view iSceneName, const SceneLoadOptions& iOptions, const SceneLoaded& iOnLoaded,
                       SceneUnloaded iOnUnloaded = {}, const ScenePreLoad& iOnPreLoad = {});
    // The callback replaces the one given at load time. It is called once: after unloading, or immediately if the scene
    // is the last one. By name, a scene that is still loading is unloaded as soon as it is loaded.
    engine::Routine UnloadSceneAsync(String iSceneName, SceneUnloaded iOnUnloaded = {});
    engine::Routine UnloadSceneAsync(std::int32_t iBuildIndex, SceneUnloaded iOnUnloaded = {});
    engine::Routine UnloadSceneAsync(const SceneInfo& iSceneInfo, SceneUnloaded iOnUnloaded = {}) {
        return UnloadSceneAsync(iSceneInfo.SceneName, std::move(iOnUnloaded));
    }
    engine::Routine UnloadAllRemainsScenes();
    void ResetAllRemainsScenes();
    void ActivateScene(const SceneInfo& iSceneInfo);

    static bool IsLowMemoryDevice();
    static float GetUnloadWeight(std::string_view sceneName);
    void UnloadUnusedAssets();

private:
    struct SceneChange {
        Shared<engine::SceneLoad> load;  // null while it is being prepared
        String to;
    };

    SceneInfo* AddSceneInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions);
    void RemoveSceneInfo(const SceneInfo& iSceneInfo);
    SceneInfo* Find(const engine::Scene& scene) const;
    SceneInfo* FindById(std::int64_t poolEntityId) const;
    void OnLoadFailed(std::int64_t poolEntityId);
    void AbandonAdditions();
    void PreLoad(SceneInfo& info, const ScenePreLoad& iOnPreLoad);
    void OnSceneLoaded(engine::Scene& scene, engine::LoadMode mode);
    void OnActiveSceneChanged(const engine::Scene& current);
    void OnSceneUnloaded(engine::Scene& scene);
    void RestoreRenderSettings(std::string_view iSceneName);
    engine::Routine UnloadScenes(std::function<bool(const SceneInfo&)> isToUnload);
    engine::Routine Unload(std::int64_t poolEntityId, SceneUnloaded iOnUnloaded = {});

    // In insertion order. Entries are pooled, so anything waiting on one must also keep its id.
    std::vector<std::unique_ptr<SceneInfo>> _sceneCaches;
    std::weak_ptr<SceneChange> _sceneChange;  // the latest single-mode load; owned by its routine
    float _unloadCnt = 0;                     // the accumulated weight of unloaded scenes
};

}  // namespace rail
