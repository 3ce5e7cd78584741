/*
 * Loads, activates and unloads scenes, keeping a `SceneInfo` entry for each requested name. A load
 * registers its entry, runs the caller's preparation and hands over to the engine, whose events
 * then complete, activate or remove the entry. The routines keep an entry's id across waits and
 * look it up again, because the entry may have been recycled meanwhile. Asynchronous full changes
 * take turns through `_sceneChange` and abandon additive loads that are still pending. Unloaded
 * scenes add up to a weight that decides when memory is collected.
 */
#include "resources/scenes/scene_pool.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/assets/resources.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/platform/system_info.h"
#include "resources/loading/patched.h"
#include "resources/scenes/scene_render_settings.h"

namespace rail {

using engine::LoadMode;
using engine::Log;
using engine::Scene;
using engine::SceneManager;

namespace {

// Loaded without the pool, whose routines may be what failed.
constexpr std::string_view errorScene = "Error";

// Reached, for example, by unloading one "Train" (9), one "Battle" (3) and one "Main" (1) scene.
constexpr float unloadCntMax = 13;
constexpr float defaultWeight = 1;
// An asynchronous load waits for this much progress before it lets the scene activate.
constexpr float progressBeforeActivation = 0.9f;

struct SceneWeight {
    std::string_view prefix;
    float weight;
};
constexpr SceneWeight sceneWeights[] = {
    {.prefix = "crunk", .weight = 0.2f}, {.prefix = "Battle", .weight = 3}, {.prefix = "Train", .weight = 9},
    {.prefix = "Home", .weight = 1},     {.prefix = "Main", .weight = 1},   {.prefix = "Loading", .weight = 0.5f},
};

// An entry with a live target matches that very scene. Without one, it is compared by index, path
// or name.
bool IsRecordOf(const Scene& scene, const SceneInfo& info) {
    return info.Target == &scene || (!info.Target && info.IsOf(scene));
}

}  // namespace

ScenePool::ScenePool() {
    SceneManager& scenes = SceneManager::Get();
    scenes.OnSceneLoaded(*this, [this](Scene& scene, LoadMode mode) { OnSceneLoaded(scene, mode); });
    scenes.OnActiveSceneChanged(*this, [this](Scene&, Scene& now) { OnActiveSceneChanged(now); });
    scenes.OnSceneUnloaded(*this, [this](Scene& scene) { OnSceneUnloaded(scene); });

    // This scene was loaded before the pool began to listen, so its entry is filled in by hand.
    SceneInfo* first =
        AddSceneInfo(scenes.ActiveScene().name, {.unload = SceneUnloadOptions::UnloadAllEmbeddedSceneObjects});
    if (first != nullptr) {
        first->UpdateScene(scenes.ActiveScene());
        first->isEngineActive = true;
    }
}

ScenePool::~ScenePool() = default;

SceneInfo* ScenePool::GetSceneInfo(std::string_view iSceneName) const {
    const auto found =
        std::ranges::find_if(_sceneCaches, [&](const auto& info) { return info->SceneName == iSceneName; });
    return iSceneName.empty() || found == _sceneCaches.end() ? nullptr : found->get();
}

SceneInfo* ScenePool::GetSceneInfo(std::int32_t iBuildIndex) const {
    const auto found =
        std::ranges::find_if(_sceneCaches, [&](const auto& info) { return info->BuildIndex == iBuildIndex; });
    // Entries hold -1 until their index is known, so a negative index must not match them.
    return iBuildIndex < 0 || found == _sceneCaches.end() ? nullptr : found->get();
}

String ScenePool::NextScene() const {
    // The loading routine owns the change and this pointer only observes it, so the lock gives
    // null once that routine has ended.
    const std::shared_ptr<SceneChange> change = _sceneChange.lock();
    return change == nullptr ? String() : change->to;
}

SceneInfo* ScenePool::ActivatedSceneInfo() const {
    const auto found = std::ranges::find_if(_sceneCaches, [](const auto& info) { return info->IsActive(); });
    return found == _sceneCaches.end() ? nullptr : found->get();
}

bool ScenePool::IsChangeUnderWay() const {
    const std::shared_ptr<const SceneChange> change = _sceneChange.lock();
    // The change counts as finished as soon as its scene exists, even though its routine still has
    // steps left. This lets the new scene request the next change without waiting for that
    // routine.
    return change != nullptr && !(change->load && change->load->scene.WasSet());
}

SceneInfo* ScenePool::Find(const Scene& scene) const {
    const auto found = std::ranges::find_if(_sceneCaches, [&](const auto& info) { return IsRecordOf(scene, *info); });
    return found == _sceneCaches.end() ? nullptr : found->get();
}

SceneInfo* ScenePool::FindById(std::int64_t poolEntityId) const {
    const auto found =
        std::ranges::find(_sceneCaches, poolEntityId, [](const auto& info) { return info->PoolEntityId(); });
    return found == _sceneCaches.end() ? nullptr : found->get();
}

SceneInfo* ScenePool::AddSceneInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions) {
    // Names are unique in the list. A second request for a known name is refused and its entry
    // left alone.
    if (const SceneInfo* known = GetSceneInfo(iSceneName)) {
        Log::Warning(Format("场景信息已存在!(BuildIndex:{0} SceneName:{1} Path:{2})", known->BuildIndex,
                            known->SceneName, known->Path));
        Log::Error(Format("场景信息追加失败!(SceneName:{0} Mode:{1} PhysicsMode:{2})", iSceneName, iOptions.mode,
                          iOptions.physics));
        return nullptr;
    }
    std::unique_ptr<SceneInfo> info = EntitiesPool<SceneInfo>::Pop();
    info->SetLoadInfo(iSceneName, iOptions);
    return _sceneCaches.emplace_back(std::move(info)).get();
}

void ScenePool::RemoveSceneInfo(const SceneInfo& iSceneInfo) {
    // The entry must be in the list, as the result is used unchecked. It leaves the list before
    // the callback runs, so the callback can request the same scene again, and is recycled only
    // afterwards, because the callback still reads it.
    const auto place = std::ranges::find(_sceneCaches, &iSceneInfo, &std::unique_ptr<SceneInfo>::get);
    std::unique_ptr<SceneInfo> info = std::move(*place);
    _sceneCaches.erase(place);
    if (info->OnUnLoaded) info->OnUnLoaded(SceneLoadStatus::Ok, *info);
    EntitiesPool<SceneInfo>::Recycle(std::move(info));
}

// Reports the failure and drops the entry, so that the scene can be requested again.
void ScenePool::OnLoadFailed(std::int64_t poolEntityId) {
    SceneInfo* info = FindById(poolEntityId);
    if (info == nullptr) return;
    // Calls a copy, so that the callback may replace or clear the entry's own field while it runs.
    if (const SceneLoaded onLoaded = info->OnLoaded) onLoaded(SceneLoadStatus::LoadFailed, *info);
    info->OnUnLoaded = nullptr;  // it was never loaded
    RemoveSceneInfo(*info);
}

void ScenePool::PreLoad(SceneInfo& info, const ScenePreLoad& iOnPreLoad) {
    try {
        if (iOnPreLoad) iOnPreLoad(info);
    } catch (...) {
        OnLoadFailed(info.PoolEntityId());  // so that a retry doesn't find this entry
        throw;
    }
}

// The steps are: wait for a turn, unload old scenes, register the entry, run the preparation,
// load, activate. Arguments are taken by value because the routine outlives the call that started
// it.
engine::Routine ScenePool::LoadSceneAsync(String iSceneName, SceneLoadOptions iOptions, SceneLoaded iOnLoaded,
                                          SceneLoadProgress iOnProgressed, SceneUnloaded iOnUnloaded,
                                          ScenePreLoad iOnPreLoad) {
    // Single-mode loads run one after another, since preparing one releases the bundles that the other is about to load
    // from. A load that the newly loaded scene itself requests needn't wait.
    const auto change = std::make_shared<SceneChange>();
    change->to = iSceneName;
    if (iOptions.mode == LoadMode::Single) {
        if (IsChangeUnderWay()) {
            while (!_sceneChange.expired()) co_await engine::EndOfFrame();
            // The change that was waited for may have brought in this very scene.
            if (GetSceneInfo(iSceneName) != nullptr) {
                Log::Warning(Format("当前场景已存在!(SceneName:{0})", iSceneName));
                co_return;
            }
        }
        // The local `change` keeps this alive until the routine ends, whether normally or by an
        // exception, and that is what lets the next one in.
        _sceneChange = change;
        AbandonAdditions();
    }

    const String active = SceneManager::Get().ActiveScene().name;
    // A single-mode load selects every entry and an additive one just the additive entries;
    // remaining scenes and the active scene are exempt. For example, adding a scene while "Main"
    // is active unloads an additive "crunk1" but not an additive scene marked as remaining.
    std::function<bool(const SceneInfo&)> isToUnload = [active, mode = iOptions.mode](const SceneInfo& info) {
        const bool isAffected = mode == LoadMode::Single || info.Options.mode == LoadMode::Additive;
        return isAffected && !info.Options.remains && !(info.SceneName == active);
    };
    co_await UnloadScenes(std::move(isToUnload));

    // Registered only after the unloading. Earlier, the filter above could select the new entry
    // too, and an outgoing entry with the same name would cause a refusal.
    SceneInfo* added = AddSceneInfo(iSceneName, iOptions);
    if (added == nullptr) {
        // A temporary entry gives the callback something to read without touching the existing
        // one.
        SceneInfo refused;
        refused.SetLoadInfo(iSceneName, iOptions);
        if (iOnLoaded) iOnLoaded(SceneLoadStatus::LoadFailed, refused);
        co_return;
    }
    const std::int64_t id = added->PoolEntityId();
    const auto tellProgress = [&](float progress) {
        SceneInfo* info = FindById(id);
        // Progress is rounded down to two decimals: 0.456 is reported as 0.45.
        if (info != nullptr && iOnProgressed) iOnProgressed(*info, std::floor(progress * 100) / 100);
    };
    const auto isAbandoned = [&] {
        const SceneInfo* info = FindById(id);
        return info == nullptr || info->isAbandoned;
    };
    const auto fail = [&] {
        tellProgress(1);  // otherwise a loading screen would wait forever
        // An abandoned load ends without its loaded callback, whereas other failures report
        // `LoadFailed` through it.
        if (SceneInfo* info = FindById(id); info != nullptr && info->isAbandoned) info->OnLoaded = nullptr;
        OnLoadFailed(id);
    };
    // Both are stored before the preparation runs, so that if it throws, the failure still reaches
    // the caller's callback.
    added->OnLoaded = std::move(iOnLoaded);
    added->OnUnLoaded = std::move(iOnUnloaded);
    PreLoad(*added, iOnPreLoad);
    co_await engine::EndOfFrame();
    // A full change may have come in during the wait, when there was no engine load to cancel yet.
    if (isAbandoned()) co_return fail();
    tellProgress(0);

    const Shared<engine::SceneLoad> load = SceneManager::Get().LoadSceneAsync(iSceneName, iOptions.mode);
    if (load == nullptr) {
        Log::Error(Format("SceneManager::LoadSceneAsync() Failed!(SceneName:{0} Mode:{1} PhysicsMode:{2})", iSceneName,
                          iOptions.mode, iOptions.physics));
        fail();
        co_return;
    }
    // The entry needs the load so that a full change can cancel it, and the change needs it so
    // that `IsChangeUnderWay` can tell when the scene exists.
    change->load = FindById(id)->load = load;
    load->allowActivation = false;
    float last = 0;
    // `isDone` is tested too, because a load that ends short of the threshold would otherwise keep
    // this loop running forever.
    while (load->progress < progressBeforeActivation && !load->isDone) {
        if (load->progress != last) tellProgress(load->progress);
        last = load->progress;
        co_await engine::EndOfFrame();
    }
    tellProgress(progressBeforeActivation);
    load->allowActivation = true;
    co_await *load;
    if (SceneInfo* info = FindById(id)) info->load = nullptr;
    // Asks whether a scene ever arrived, not whether it still exists: its own start code may
    // already have moved on to another scene.
    if (load->scene.WasSet()) {
        tellProgress(1);
    } else {
        fail();  // building the scene failed, which is already logged
    }
}

// A full change takes away the scene that others are being added to, and their bundles.
void ScenePool::AbandonAdditions() {
    for (const auto& info : _sceneCaches) {
        // Entries whose target was set have finished loading and are left to the normal unloading.
        if (info->Options.mode != LoadMode::Additive || info->Target.WasSet()) continue;
        info->isAbandoned = true;
        // If the engine load hasn't started, the flag alone stops the routine at its next check.
        if (info->load) info->load->Cancel();
    }
}

// Neither waits for a running change nor unloads through the pool's filter. A refused or failed
// load is reported by the return value, not by `iOnLoaded`.
bool ScenePool::LoadSceneSync(std::string_view iSceneName, const SceneLoadOptions& iOptions,
                              const SceneLoaded& iOnLoaded, SceneUnloaded iOnUnloaded, const ScenePreLoad& iOnPreLoad) {
    HOT_PATCH(ScenePool, LoadSceneSync, iSceneName, iOptions, iOnLoaded, iOnUnloaded, iOnPreLoad);
    SceneInfo* info = AddSceneInfo(iSceneName, iOptions);
    if (info == nullptr) return false;
    // `iOnLoaded` is deliberately not stored: the engine's load event would call it as well as the
    // call below.
    info->OnUnLoaded = std::move(iOnUnloaded);
    PreLoad(*info, iOnPreLoad);
    const Ref<Scene> scene = SceneManager::Get().LoadScene(iSceneName, iOptions.mode);
    if (!scene) {
        OnLoadFailed(info->PoolEntityId());
        return false;
    }
    info->UpdateScene(*scene);
    if (iOptions.activate) ActivateScene(*info);
    if (iOnLoaded) iOnLoaded(SceneLoadStatus::Ok, *info);
    return true;
}

engine::Routine ScenePool::UnloadSceneAsync(String iSceneName, SceneUnloaded iOnUnloaded) {
    const SceneInfo* info = GetSceneInfo(iSceneName);
    if (info == nullptr) {
        Log::Error(Format("场景信息不存在!(SceneName:{0})", iSceneName));
        co_return;
    }
    // It may still be loading.
    const std::int64_t id = info->PoolEntityId();
    // Ends when the scene has arrived or when a failed load has removed the entry.
    while (info != nullptr && !info->Target.WasSet()) {
        co_await engine::EndOfFrame();
        info = FindById(id);
    }
    if (info != nullptr) {
        co_await Unload(id, std::move(iOnUnloaded));
    } else if (iOnUnloaded) {
        // The load failed in the meantime, so there is nothing to unload and the caller is told
        // `Ok`.
        SceneInfo failed;
        failed.SetLoadInfo(iSceneName, {});
        iOnUnloaded(SceneLoadStatus::Ok, failed);
    }
}

engine::Routine ScenePool::UnloadSceneAsync(std::int32_t iBuildIndex, SceneUnloaded iOnUnloaded) {
    if (const SceneInfo* info = GetSceneInfo(iBuildIndex)) {
        co_await Unload(info->PoolEntityId(), std::move(iOnUnloaded));
    } else {
        Log::Error(Format("场景信息不存在!(BuildIndex:{0})", iBuildIndex));
    }
}

engine::Routine ScenePool::UnloadAllRemainsScenes() {
    co_await UnloadScenes([](const SceneInfo& info) { return info.Options.remains; });
}

engine::Routine ScenePool::UnloadScenes(std::function<bool(const SceneInfo&)> isToUnload) {
    // The ids are collected first, because the list changes while the unloads are awaited. They
    // are then worked off from last to first.
    std::vector<std::int64_t> unloading;
    for (const auto& info : _sceneCaches) {
        if (isToUnload(*info)) unloading.push_back(info->PoolEntityId());
    }
    for (; !unloading.empty(); unloading.pop_back()) co_await Unload(unloading.back());
}

engine::Routine ScenePool::Unload(std::int64_t poolEntityId, SceneUnloaded iOnUnloaded) {
    SceneInfo* info = FindById(poolEntityId);
    if (info == nullptr) co_return;
    const Shared<engine::SceneLoad> unload =
        info->Target ? SceneManager::Get().UnloadSceneAsync(*info->Target) : nullptr;
    // Removing the entry calls its stored callback, so the caller's takes that place during the
    // unload. If the scene stays, the earlier one is put back.
    const SceneUnloaded before = info->OnUnLoaded;
    if (iOnUnloaded) info->OnUnLoaded = iOnUnloaded;
    if (unload != nullptr) co_await *unload;

    info = FindById(poolEntityId);
    // Usually the unload event has already removed the entry, and `info` is null here. An entry
    // counts as gone if it had a target that no longer exists.
    const bool isGone = info != nullptr && info->Target.WasSet() && !info->Target;
    if (isGone) {
        RemoveSceneInfo(*info);  // the unload event didn't remove it, as when a patch intercepts it
    } else if (info != nullptr) {
        info->OnUnLoaded = before;
        if (iOnUnloaded) iOnUnloaded(SceneLoadStatus::UnloadFailed, *info);
    }
    co_await engine::EndOfFrame();
}

void ScenePool::ResetAllRemainsScenes() {
    HOT_PATCH(ScenePool, ResetAllRemainsScenes);
    // This unloads nothing by itself; the scenes merely lose their exemption from the next load's
    // filter.
    for (const auto& info : _sceneCaches) info->Options.remains = false;
}

void ScenePool::ActivateScene(const SceneInfo& iSceneInfo) {
    HOT_PATCH(ScenePool, ActivateScene, iSceneInfo);
    if (iSceneInfo.Target) SceneManager::Get().SetActiveScene(*iSceneInfo.Target);
}

void ScenePool::OnSceneLoaded(Scene& scene, LoadMode mode) {
    SceneInfo* info = Find(scene);
    if (info == nullptr) {
        if (scene.name == errorScene) return;
        Log::Error(Format("场景信息不存在!(BuildIndex:{0} SceneName:{1} Path:{2} Mode:{3})", scene.buildIndex,
                          scene.name, scene.path, mode));
        return;
    }
    // This sets the target, without which `ActivateScene` does nothing.
    info->UpdateScene(scene);
    if (info->Options.activate) ActivateScene(*info);
    if (const SceneLoaded onLoaded = info->OnLoaded) onLoaded(SceneLoadStatus::Ok, *info);
}

void ScenePool::OnActiveSceneChanged(const Scene& current) {
    if (Find(current) == nullptr && current.name != errorScene) {
        Log::Error(Format("场景信息不存在!(BuildIndex:{0} SceneName:{1} Path:{2})", current.buildIndex, current.name,
                          current.path));
    }
    for (const auto& info : _sceneCaches) {
        // Runs over all entries, so that the previously active one loses its flag.
        info->isEngineActive = IsRecordOf(current, *info);
        if (info->isEngineActive) RestoreRenderSettings(info->SceneName);
    }
}

void ScenePool::OnSceneUnloaded(Scene& scene) {
    if (IsInterceptedByPatch("ScenePool", "beforeOnSceneUnload", *this, &scene)) return;
    // References to the scene have already expired, so find the entry whose target is gone.
    const auto gone = std::ranges::find_if(
        _sceneCaches, [&](const auto& info) { return info->Target.WasSet() && !info->Target && info->IsOf(scene); });
    if (gone != _sceneCaches.end()) RemoveSceneInfo(**gone);

    const std::string_view name = scene.name;
    _unloadCnt += GetUnloadWeight(name);
    // These scenes add their weight but don't trigger a collection. If "Loading" raises the count
    // from 12.5 to 13, the collection waits for the next unload of another kind.
    if (name.starts_with("crunk") || name.starts_with("Loading")) return;
    if (IsLowMemoryDevice() || _unloadCnt >= unloadCntMax) {
        // Lua goes first, because its garbage may still hold references to assets, which would
        // then count as used.
        CBus::Instance().luaEnv().FullGc();
        UnloadUnusedAssets();
    }
    IsInterceptedByPatch("ScenePool", "afterOnSceneUnload", *this, &scene);
}

float ScenePool::GetUnloadWeight(std::string_view sceneName) {
    // The match is case-sensitive and the first fitting prefix wins: "Battle2" weighs 3, but
    // "battle2" gets the default of 1.
    const auto found =
        std::ranges::find_if(sceneWeights, [&](const SceneWeight& w) { return sceneName.starts_with(w.prefix); });
    return found == std::end(sceneWeights) ? defaultWeight : found->weight;
}

bool ScenePool::IsLowMemoryDevice() {
    // The setting is scaled by 1024 and the limit is inclusive: a setting of 2 covers sizes up to
    // and including 2048.
    return GameSetting::Instance().lowMemory * 1024 >= static_cast<float>(engine::SystemInfo::Get().systemMemorySize);
}

void ScenePool::UnloadUnusedAssets() {
    HOT_PATCH(ScenePool, UnloadUnusedAssets);
    engine::Resources::UnloadUnusedAssets();
    // Starts the count again, whoever asked for the collection.
    _unloadCnt = 0;
    Log::Info("强制卸载资源!!!");
}

void ScenePool::RestoreRenderSettings(std::string_view iSceneName) {
    HOT_PATCH(ScenePool, RestoreRenderSettings, iSceneName);
    // Without a name, a settings object or an entry for the scene, the current render settings
    // stay as they are.
    const SceneRenderSettings* scenes = iSceneName.empty() ? nullptr : SceneRenderSettings::GetInstance();
    const SceneRenderSettingsData* settings = scenes == nullptr ? nullptr : scenes->GetSettings(iSceneName);
    if (settings != nullptr) settings->Apply();
}

}  // namespace rail
