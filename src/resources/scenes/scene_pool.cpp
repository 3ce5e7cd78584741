#include "resources/scenes/scene_pool.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "engine/assets/resources.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/platform/system_info.h"
#include "online/hotpatch/bdhu_manager.h"
#include "resources/scenes/scene_render_settings.h"

namespace rail {

using engine::LoadMode;
using engine::Log;
using engine::Scene;
using engine::SceneManager;

namespace {

constexpr float unloadCntMax = 13;
constexpr float defaultWeight = 1;
constexpr float progressBeforeActivation = 0.9f;

struct SceneWeight {
    std::string_view prefix;
    float weight;
};
constexpr SceneWeight sceneWeights[] = {
    {.prefix = "crunk", .weight = 0.2f}, {.prefix = "Battle", .weight = 3}, {.prefix = "Train", .weight = 9},
    {.prefix = "Home", .weight = 1},     {.prefix = "Main", .weight = 1},   {.prefix = "Loading", .weight = 0.5f},
};

const char* NameOf(LoadMode mode) { return mode == LoadMode::Single ? "Single" : "Additive"; }

bool Patched(const char* point, Object* pool, const Value& argument) {
    return BDHUManager::HasBDID("ScenePool") && BDHUManager::Instance()->BDBreak("ScenePool", point, pool, argument);
}

}  // namespace

ScenePool::ScenePool() {
    SceneManager& scenes = SceneManager::Get();
    scenes.OnSceneLoaded(*this, [this](Scene& scene, LoadMode) { OnSceneLoaded(scene); });
    scenes.OnActiveSceneChanged(*this, [this](Scene&, Scene& now) { OnActiveSceneChanged(now); });
    scenes.OnSceneUnloaded(*this, [this](Scene& scene) { OnSceneUnloaded(scene); });

    SceneInfo* first =
        AddSceneInfo(scenes.ActiveScene().name, {.unload = SceneUnloadOptions::UnloadAllEmbeddedSceneObjects});
    if (first != nullptr) {
        first->UpdateScene(scenes.ActiveScene());
        first->IsActive = true;
    }
}

ScenePool::~ScenePool() = default;

SceneInfo* ScenePool::GetSceneInfo(std::string_view iSceneName) const {
    const auto found =
        std::ranges::find_if(_sceneCaches, [&](const auto& info) { return info->SceneName == iSceneName; });
    return iSceneName.empty() || found == _sceneCaches.end() ? nullptr : found->get();
}

SceneInfo* ScenePool::ActivatedSceneInfo() const {
    const auto found = std::ranges::find_if(_sceneCaches, [](const auto& info) { return info->IsActive; });
    return found == _sceneCaches.end() ? nullptr : found->get();
}

SceneInfo* ScenePool::Find(const Scene& scene) const {
    const auto found = std::ranges::find_if(
        _sceneCaches, [&](const auto& info) { return info->Target == &scene || (!info->Target && info->IsOf(scene)); });
    return found == _sceneCaches.end() ? nullptr : found->get();
}

SceneInfo* ScenePool::AddSceneInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions) {
    if (const SceneInfo* known = GetSceneInfo(iSceneName)) {
        Log::Warning(Format("场景信息已存在!(BuildIndex:{0} SceneName:{1} Path:{2})", known->BuildIndex,
                            known->SceneName, known->Path));
        Log::Error(Format("场景信息追加失败!(SceneName:{0} Mode:{1} PhysicsMode:{2})", iSceneName,
                          NameOf(iOptions.mode), static_cast<std::int32_t>(iOptions.physics)));
        return nullptr;
    }
    std::unique_ptr<SceneInfo> info = EntitiesPool<SceneInfo>::Pop();
    info->SetLoadInfo(iSceneName, iOptions);
    return _sceneCaches.emplace_back(std::move(info)).get();
}

void ScenePool::RemoveSceneInfo(const SceneInfo& iSceneInfo, SceneLoadStatus iStatus) {
    const auto place = std::ranges::find(_sceneCaches, &iSceneInfo, &std::unique_ptr<SceneInfo>::get);
    if (place == _sceneCaches.end()) return;
    std::unique_ptr<SceneInfo> info = std::move(*place);
    _sceneCaches.erase(place);
    if (const SceneUnloaded onUnloaded = std::exchange(info->OnUnLoaded, nullptr)) onUnloaded(iStatus, *info);
    EntitiesPool<SceneInfo>::Recycle(std::move(info));
}

engine::Routine ScenePool::LoadSceneAsync(String iSceneName, SceneLoadOptions iOptions, SceneLoaded iOnLoaded,
                                          SceneLoadProgress iOnProgressed, SceneUnloaded iOnUnloaded,
                                          ScenePreLoad iOnPreLoad) {
    const String active = SceneManager::Get().ActiveScene().name;
    std::function<bool(const SceneInfo&)> goes = [active, mode = iOptions.mode](const SceneInfo& info) {
        const bool isAffected = mode == LoadMode::Single || info.Options.mode == LoadMode::Additive;
        return isAffected && !info.Options.remains && !(info.SceneName == active);
    };
    co_await UnloadScenes(std::move(goes));

    SceneInfo* added = AddSceneInfo(iSceneName, iOptions);
    if (added == nullptr) {
        SceneInfo refused;
        refused.SetLoadInfo(iSceneName, iOptions);
        if (iOnLoaded) iOnLoaded(SceneLoadStatus::LoadFailed, refused);
        co_return;
    }
    const Ref<SceneInfo> info = added;
    info->OnLoaded = iOnLoaded;
    info->OnUnLoaded = std::move(iOnUnloaded);
    PreLoad(*info, iOnPreLoad);
    co_await engine::EndOfFrame();
    if (iOnProgressed) iOnProgressed(*info, 0);

    const Shared<engine::SceneLoad> load = SceneManager::Get().LoadSceneAsync(iSceneName, iOptions.mode);
    if (load == nullptr) {
        Log::Error(Format("SceneManager::LoadSceneAsync() Failed!(SceneName:{0} Mode:{1} PhysicsMode:{2})", iSceneName,
                          NameOf(iOptions.mode), static_cast<std::int32_t>(iOptions.physics)));
        if (iOnLoaded) iOnLoaded(SceneLoadStatus::LoadFailed, *info);
        info->OnUnLoaded = nullptr;  // it never was there
        RemoveSceneInfo(*info, SceneLoadStatus::LoadFailed);
        co_return;
    }
    load->allowActivation = false;
    float last = 0;
    while (load->progress < progressBeforeActivation) {
        if (load->progress != last && iOnProgressed) iOnProgressed(*info, std::floor(load->progress * 100) / 100);
        last = load->progress;
        co_await engine::EndOfFrame();
    }
    if (iOnProgressed) iOnProgressed(*info, std::floor(load->progress * 100) / 100);
    load->allowActivation = true;
    co_await *load;
    if (info && iOnProgressed) iOnProgressed(*info, 1);
}

void ScenePool::PreLoad(SceneInfo& info, const ScenePreLoad& iOnPreLoad) {
    try {
        if (iOnPreLoad) iOnPreLoad(info);
    } catch (...) {
        // Its bundle is missing, say. The next try must not meet a record of this one.
        info.OnUnLoaded = nullptr;
        RemoveSceneInfo(info, SceneLoadStatus::LoadFailed);
        throw;
    }
}

bool ScenePool::LoadSceneSync(std::string_view iSceneName, const SceneLoadOptions& iOptions,
                              const SceneLoaded& iOnLoaded, SceneUnloaded iOnUnloaded, const ScenePreLoad& iOnPreLoad) {
    SceneInfo* info = AddSceneInfo(iSceneName, iOptions);
    if (info == nullptr) return false;
    info->OnUnLoaded = std::move(iOnUnloaded);
    PreLoad(*info, iOnPreLoad);
    const Ref<Scene> scene = SceneManager::Get().LoadScene(iSceneName, iOptions.mode);
    if (!scene) {
        info->OnUnLoaded = nullptr;
        RemoveSceneInfo(*info, SceneLoadStatus::LoadFailed);
        return false;
    }
    info->UpdateScene(*scene);
    if (iOptions.activate) ActivateScene(*info);
    if (iOnLoaded) iOnLoaded(SceneLoadStatus::Ok, *info);
    return true;
}

engine::Routine ScenePool::UnloadSceneAsync(String iSceneName, SceneUnloaded iOnUnloaded) {
    SceneInfo* info = GetSceneInfo(iSceneName);
    if (info == nullptr) {
        Log::Error(Format("场景信息不存在!(SceneName:{0})", iSceneName));
        co_return;
    }
    if (iOnUnloaded) info->OnUnLoaded = std::move(iOnUnloaded);
    co_await Unload(info);
}

engine::Routine ScenePool::UnloadAllRemainsScenes() {
    co_await UnloadScenes([](const SceneInfo& info) { return info.Options.remains; });
}

engine::Routine ScenePool::UnloadScenes(std::function<bool(const SceneInfo&)> goes) {
    std::vector<Ref<SceneInfo>> going;
    for (const auto& info : _sceneCaches) {
        if (goes(*info)) going.insert(going.begin(), *info);  // the last one goes first
    }
    for (const Ref<SceneInfo>& info : going) {
        if (info) co_await Unload(info);
    }
}

engine::Routine ScenePool::Unload(Ref<SceneInfo> info) {
    if (info->Target) {
        if (const Shared<engine::SceneLoad> unload = SceneManager::Get().UnloadSceneAsync(*info->Target))
            co_await *unload;
    }
    co_await engine::EndOfFrame();
}

void ScenePool::ResetAllRemainsScenes() {
    for (const auto& info : _sceneCaches) info->Options.remains = false;
}

void ScenePool::ActivateScene(const SceneInfo& iSceneInfo) {
    if (iSceneInfo.Target) SceneManager::Get().SetActiveScene(*iSceneInfo.Target);
}

void ScenePool::OnSceneLoaded(Scene& scene) {
    SceneInfo* info = Find(scene);
    if (info == nullptr) {
        Log::Error(
            Format("场景信息不存在!(BuildIndex:{0} SceneName:{1} Path:{2})", scene.buildIndex, scene.name, scene.path));
        return;
    }
    info->UpdateScene(scene);
    if (info->Options.activate) ActivateScene(*info);
    if (info->OnLoaded) info->OnLoaded(SceneLoadStatus::Ok, *info);
}

void ScenePool::OnActiveSceneChanged(const Scene& current) {
    for (const auto& info : _sceneCaches) {
        const bool isCurrent = info->Target == &current || (!info->Target && info->IsOf(current));
        if (isCurrent) RestoreRenderSettings(info->SceneName);
        info->IsActive = isCurrent;
    }
}

void ScenePool::OnSceneUnloaded(Scene& scene) {
    if (Patched("beforeOnSceneUnload", this, &scene)) return;
    // Links to the scene are none already, so its record is the one that has lost its target.
    const auto gone = std::ranges::find_if(
        _sceneCaches, [&](const auto& info) { return info->Target.WasSet() && !info->Target && info->IsOf(scene); });
    if (gone != _sceneCaches.end()) RemoveSceneInfo(**gone, SceneLoadStatus::Ok);

    const std::string_view name = scene.name;
    _unloadCnt += GetUnloadWeight(name);
    if (name.starts_with("crunk") || name.starts_with("Loading")) return;
    if (IsLowMemoryDevice() || _unloadCnt >= unloadCntMax) {
        CBus::Instance().luaEnv().FullGc();
        UnloadUnusedAssets();
    }
    Patched("afterOnSceneUnload", this, &scene);
}

float ScenePool::GetUnloadWeight(std::string_view sceneName) {
    const auto found =
        std::ranges::find_if(sceneWeights, [&](const SceneWeight& w) { return sceneName.starts_with(w.prefix); });
    return found == std::end(sceneWeights) ? defaultWeight : found->weight;
}

bool ScenePool::IsLowMemoryDevice() {
    return GameSetting::Instance().lowMemory * 1024 >= static_cast<float>(engine::SystemInfo::Get().systemMemorySize);
}

void ScenePool::UnloadUnusedAssets() {
    engine::Resources::UnloadUnusedAssets();
    _unloadCnt = 0;
    Log::Info("强制卸载资源!!!");
}

void ScenePool::RestoreRenderSettings(std::string_view iSceneName) {
    if (Patched("beforeRestoreRenderSettings", this, iSceneName) || iSceneName.empty()) return;
    if (const SceneRenderSettingsData* settings = SceneRenderSettings::Instance().GetSettings(iSceneName))
        settings->Apply();
    Patched("afterRestoreRenderSettings", this, iSceneName);
}

}  // namespace rail
