// How the component bus changes scenes: a full change clears managers and factories by their operations,
// then loads the next scene through the scene pool as a routine.

#include <algorithm>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/routines/coroutine_manager.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/media/audio.h"
#include "engine/render/quality_settings.h"
#include "engine/scene/game_object.h"
#include "resources/loading/res_manager.h"
#include "resources/scenes/scene_pool.h"
#include "resources/scenes/scene_render_settings.h"
#include "train/world/main_manager.h"
#include "ui/panels/loading_manager.h"

namespace rail {

using engine::LoadMode;
using engine::Log;

namespace {

constexpr std::string_view battleScene = "Battle";

bool IsBuiltIn(std::string_view sceneName) {
    return std::ranges::any_of(GameSetting::Instance().buildInSceneNameList,
                               [&](const String& builtIn) { return builtIn == sceneName; });
}

// Where the scene's bundle is; null for scenes that come with the program.
String BundlePathOf(std::string_view sceneName) {
    if (sceneName.empty() || IsBuiltIn(sceneName)) return nullptr;
    const SceneRenderSettingsData* settings = SceneRenderSettings::Instance().GetSettings(sceneName);
    return settings == nullptr ? String() : settings->scenePath;
}

}  // namespace

void CBus::ChangeScene(std::string_view sceneName, std::function<void()> action, std::function<void()> defaultUIAction,
                       SceneCallback afterSceneLoaded, bool iRemains) {
    isBattleReStart = false;
    if (_scenePool->GetSceneInfo(sceneName) != nullptr) {
        Log::Warning(Format("当前场景已存在!(SceneName:{0})", sceneName));
        if (sceneName != battleScene) return;
        // The battle starts again in place, once its old background is gone; see `Update`.
        OEF::Instance().RecycleProducts();
        Clear();
        isBattleReStart = true;
        return;
    }
    if (sceneName != MainManager::TRAIN_MAP_SCENE_NAME() && mainGO) {
        if (auto* ears = mainGO->GetComponent<engine::AudioListener>()) ears->SetEnabled(true);
    }
    if (afterSceneLoaded) _afterSceneLoadedCaches[std::string(sceneName)] = std::move(afterSceneLoaded);
    callbackChangeSence = std::move(action);
    callbackChangeSenceDefaultPanel = std::move(defaultUIAction);
    OEF::Instance().RecycleProducts();
    Clear();
    SwitchSceneAsync(sceneName, {.mode = LoadMode::Single, .activate = true, .remains = iRemains});
}

void CBus::AddScene(std::string_view sceneName, bool isAsync, SceneCallback afterSceneLoaded, bool isSetActiveScene,
                    bool iRemains) {
    if (_scenePool->GetSceneInfo(sceneName) != nullptr) return;
    if (afterSceneLoaded) _afterSceneLoadedCaches[std::string(sceneName)] = std::move(afterSceneLoaded);
    const SceneLoadOptions options{.mode = LoadMode::Additive, .activate = isSetActiveScene, .remains = iRemains};
    if (isAsync) {
        SwitchSceneAsync(sceneName, options);
    } else {
        SwitchSceneSync(sceneName, options);
    }
}

void CBus::PrepareSwitch(std::string_view sceneName) {
    if (sceneName == battleScene) engine::QualitySettings::Get().shadows = engine::ShadowQuality::HardOnly;
    if (IsInBattleScene()) GameSetting::Instance().LoadPlayerConfig();
}

void CBus::SwitchSceneAsync(std::string_view sceneName, const SceneLoadOptions& options) {
    auto* routines = dynamic_cast<CoroutineManager*>(GetManager("CoroutineManager"));
    if (routines == nullptr) {
        Log::Error(Format("CoroutineManager 不存在!(SceneName:{0})", sceneName));
        return;
    }
    PrepareSwitch(sceneName);
    routines->StartCoroutine(_scenePool->LoadSceneAsync(
        sceneName, options, [this](SceneLoadStatus status, SceneInfo& info) { OnSceneLoaded(status, info); },
        [this](SceneInfo& info, float progress) { OnSceneLoadProgress(info, progress); },
        [this](SceneLoadStatus, SceneInfo& info) { OnSceneUnloaded(info); },
        // The scene that is being left: by then `currentScene` may name the next one.
        [this, left = currentScene](SceneInfo& info) { ScenePreLoad(info, left); }));
    currentScene = sceneName;
}

void CBus::SwitchSceneSync(std::string_view sceneName, const SceneLoadOptions& options) {
    PrepareSwitch(sceneName);
    const bool isLoaded = _scenePool->LoadSceneSync(
        sceneName, options, [this](SceneLoadStatus status, SceneInfo& info) { OnSceneLoaded(status, info); },
        [this](SceneLoadStatus, SceneInfo& info) { OnSceneUnloaded(info); },
        [this, left = currentScene](SceneInfo& info) { ScenePreLoad(info, left); });
    if (isLoaded) currentScene = sceneName;
}

void CBus::ScenePreLoad(const SceneInfo& info, const String& leftScene) {
    auto& resources = Get<ResManager>("ResManager");
    const String path = BundlePathOf(info.SceneName);
    if (info.Options.mode == LoadMode::Additive) {
        if (!path.IsNullOrEmpty()) resources.LoadScene(path, info.SceneName);
        return;
    }
    resources.StopPreload();
    if (GameSetting::Instance().runMode != "trainSceneDebug") Clear();
    OEF::Instance().isSysPause = OEF::Instance().isEffectPause = false;
    if (const String leftPath = BundlePathOf(leftScene); !leftPath.IsNullOrEmpty()) {
        resources.UnloadScene(leftPath, leftScene);
    } else if (!IsClearing) {
        resources.BatchUnload(true, true);
    }
    if (!path.IsNullOrEmpty()) resources.LoadScene(path, info.SceneName);
    Get<MainManager>("MainManager").bgSceneName = info.SceneName;
}

void CBus::OnSceneLoaded(SceneLoadStatus status, SceneInfo& info) {
    if (status != SceneLoadStatus::Ok) {
        Log::Error(
            Format("场景加载失败!(Status:{0} SceneName:{1})", static_cast<std::int32_t>(status), info.SceneName));
        return;
    }
    const auto waiting = _afterSceneLoadedCaches.extract(info.SceneName.Str());
    if (!waiting.empty() && info.Target) waiting.mapped()(*info.Target, info.Options.mode);
}

void CBus::OnSceneLoadProgress(SceneInfo& info, float progress) {
    if (auto* loading = Find<LoadingManager>("LoadingManager")) loading->SetLoadingPercent(info, progress);
}

void CBus::OnSceneUnloaded(SceneInfo& info) {
    const String path = BundlePathOf(info.SceneName);
    auto* resources = Find<ResManager>("ResManager");
    if (resources != nullptr && !path.IsNullOrEmpty()) resources->UnloadScene(path, info.SceneName);
}

void CBus::RemoveScene(std::string_view sceneName) {
    if (auto* routines = Find<CoroutineManager>("CoroutineManager")) {
        routines->StartCoroutine(_scenePool->UnloadSceneAsync(sceneName));
    } else {
        Log::Error(Format("CoroutineManager 不存在!(SceneName:{0})", sceneName));
    }
}

void CBus::RemoveAllRemainsScenes() {
    if (auto* routines = Find<CoroutineManager>("CoroutineManager"))
        routines->StartCoroutine(_scenePool->UnloadAllRemainsScenes());
}

void CBus::ResetAllRemainsScenes() { _scenePool->ResetAllRemainsScenes(); }

}  // namespace rail
