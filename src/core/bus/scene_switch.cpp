// Scene changes. A full change applies each manager's and factory's operation, then loads the next scene through the
// scene pool, as a routine.

#include <algorithm>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/frame/oef.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/routines/coroutine_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/class_extend.h"
#include "engine/log/log.h"
#include "engine/media/audio.h"
#include "engine/render/quality_settings.h"
#include "engine/scene/game_object.h"
#include "resources/loading/res_manager.h"
#include "resources/scenes/scene_base.h"
#include "resources/scenes/scene_pool.h"
#include "resources/scenes/scene_render_settings.h"

namespace rail {

using engine::LoadMode;
using engine::Log;

namespace {

constexpr std::string_view battleScene = "Battle", loginScene = "Login";

bool IsBuiltIn(std::string_view sceneName) {
    return std::ranges::any_of(GameSetting::Instance().buildInSceneNameList,
                               [&](const String& builtIn) { return builtIn == sceneName; });
}

// Also null for built-in scenes.
String BundlePathOf(std::string_view sceneName) {
    // A null path makes the callers skip their bundle work. Built-in scenes are tested first, so
    // they get one even if the render settings list them.
    return sceneName.empty() || IsBuiltIn(sceneName) ? String() : CBus::GetSceneInfo(sceneName);
}

// The running battle calls itself "BattleMain", but its scene and bundle are named "Battle".
String LoadedNameOfCurrentScene(const CBus& bus) {
    return bus.IsInBattleScene() ? String(battleScene) : bus.currentScene;
}

// Logs an error and returns null if the registered manager is of another class.
CoroutineManager* RoutinesFor(const CBus& bus, std::string_view request) {
    auto* routines = dynamic_cast<CoroutineManager*>(bus.GetManager(CoroutineManager::busName));
    if (routines == nullptr) Log::Error(Format("CoroutineManager 不存在!({0})", request));
    return routines;
}

}  // namespace

// Has three outcomes. A scene that the pool already holds is left alone with a warning, the battle
// restarts in place, and otherwise the current scene is cleared and a load starts. In the first
// two cases the callbacks passed in are dropped.
void CBus::ChangeScene(std::string_view sceneName, std::function<void()> action, std::function<void()> defaultUIAction,
                       SceneCallback afterSceneLoaded, bool iRemains) {
    HOT_PATCH(CBus, ChangeScene, sceneName, action, defaultUIAction, afterSceneLoaded, iRemains);
    isBattleReStart = false;
    // A battle that is being left can't restart. It loads anew after the scene that replaces it.
    const String next = _scenePool->NextScene();
    // Suppose the pool still holds the battle while "Login" is the next scene. A request for
    // "Battle" then goes on to a full load. With no next scene, the same request restarts the
    // battle in place.
    const bool isBattleLeft = sceneName == battleScene && !next.IsNull() && next != battleScene;
    if (_scenePool->GetSceneInfo(sceneName) != nullptr && !isBattleLeft) {
        Log::Warning(Format("当前场景已存在!(SceneName:{0})", sceneName));
        // If the battle itself is the next scene and the bus is still clearing, it is being loaded
        // already and needs no restart.
        const bool isLoading = IsClearing && !next.IsNull();
        if (sceneName != battleScene || isLoading) return;
        // The battle restarts in place once its old background is unloaded; see `Update`.
        Clear();
        isBattleReStart = true;
        return;
    }
    if (sceneName != TrainScenes::TRAIN_MAP_SCENE_NAME() && mainGO) {
        if (auto* ears = mainGO->GetComponent<engine::AudioListener>()) ears->SetEnabled(true);
    }
    SaveSceneLoadedCallback(sceneName, std::move(afterSceneLoaded));
    SaveSceneActions(sceneName, {.insteadOfPanel = std::move(action), .afterPanel = std::move(defaultUIAction)});
    Clear();
    SwitchScene(sceneName, {.mode = LoadMode::Single, .activate = true, .remains = iRemains}, true);
}

// While another scene is still loading, the callbacks hold that scene's actions, so the new ones have to wait.
void CBus::SaveSceneActions(std::string_view sceneName, SceneActions actions) {
    // `emplace` doesn't overwrite, so the actions of an earlier request for this scene have to go
    // first. They must go even if the new ones needn't wait, or `ScenePreLoad` would put the old
    // ones back.
    _waitingActions.erase(std::string(sceneName));
    if (_scenePool->IsChangeUnderWay()) {
        _waitingActions.emplace(sceneName, std::move(actions));
    } else {
        // Assigned even when empty, which removes the actions of the scene before.
        callbackChangeSence = std::move(actions.insteadOfPanel);
        callbackChangeSenceDefaultPanel = std::move(actions.afterPanel);
    }
}

void CBus::AddScene(std::string_view sceneName, bool isAsync, SceneCallback afterSceneLoaded, bool isSetActiveScene,
                    bool iRemains) {
    HOT_PATCH(CBus, AddScene, sceneName, isAsync, afterSceneLoaded, isSetActiveScene, iRemains);
    // A scene that is already there isn't loaded twice, and the new callback isn't kept.
    if (_scenePool->GetSceneInfo(sceneName) != nullptr) return;
    SaveSceneLoadedCallback(sceneName, std::move(afterSceneLoaded));
    _loadSceneName = sceneName;
    _isSetLoadSceneActive = isSetActiveScene;
    SwitchScene(sceneName, {.mode = LoadMode::Additive, .activate = isSetActiveScene, .remains = iRemains}, isAsync);
}

// Connects the pool's callbacks to the bus. They capture `this`, so the bus must outlive the load.
// A synchronous load gets no progress callback.
void CBus::SwitchScene(std::string_view sceneName, const SceneLoadOptions& options, bool isAsync) {
    const auto onLoaded = [this](SceneLoadStatus status, SceneInfo& info) { OnSceneLoaded(status, info); };
    const auto onProgressed = [this](SceneInfo& info, float progress) { OnSceneLoadProgress(info, progress); };
    const auto onUnloaded = [this](SceneLoadStatus, SceneInfo& info) { ReleaseBundleOf(info.SceneName); };
    if (isAsync) {
        SwitchSceneAsync(sceneName, options, onLoaded, onProgressed, onUnloaded);
    } else {
        SwitchSceneSync(sceneName, options, onLoaded, onUnloaded);
    }
}

// Has to run before `currentScene` changes, because `IsInBattleScene` must still answer for the
// scene being left. Leaving the battle loads the player's configuration again, while entering it
// from elsewhere only changes the shadows.
void CBus::PrepareSwitch(std::string_view sceneName) {
    if (sceneName == battleScene) engine::QualitySettings::Get().shadows = engine::ShadowQuality::HardOnly;
    if (IsInBattleScene()) GameSetting::Instance().LoadPlayerConfig();
}

void CBus::SwitchSceneAsync(std::string_view iSceneName, const SceneLoadOptions& options, SceneLoaded iOnLoaded,
                            SceneLoadProgress iOnProgressed, SceneUnloaded iOnUnloaded) {
    HOT_PATCH(CBus, SwitchSceneAsync, iSceneName, options, iOnLoaded, iOnProgressed, iOnUnloaded);
    CoroutineManager* routines = RoutinesFor(*this, Format("SceneName:{0}", iSceneName));
    if (routines == nullptr) return;
    PrepareSwitch(iSceneName);
    routines->StartCoroutine(_scenePool->LoadSceneAsync(
        iSceneName, options, std::move(iOnLoaded), std::move(iOnProgressed), std::move(iOnUnloaded),
        // Capture the scene being left: `currentScene` may have changed by then.
        [this, left = LoadedNameOfCurrentScene(*this)](SceneInfo& info) { ScenePreLoad(info, left); }));
    // Changes when the load is requested, not when it is done. After a failed full change,
    // `ReturnToLogin` can set it back to the active scene.
    currentScene = iSceneName;
}

void CBus::SwitchSceneSync(std::string_view iSceneName, const SceneLoadOptions& options, const SceneLoaded& iOnLoaded,
                           SceneUnloaded iOnUnloaded) {
    HOT_PATCH(CBus, SwitchSceneSync, iSceneName, options, iOnLoaded, iOnUnloaded);
    PrepareSwitch(iSceneName);
    const bool isLoaded = _scenePool->LoadSceneSync(
        iSceneName, options, iOnLoaded, std::move(iOnUnloaded),
        [this, left = LoadedNameOfCurrentScene(*this)](SceneInfo& info) { ScenePreLoad(info, left); });
    // A failed load keeps the old name. Callbacks that run inside `LoadSceneSync` still see that
    // name too.
    if (isLoaded) currentScene = iSceneName;
}

bool CBus::SaveSceneLoadedCallback(std::string_view iSceneName, SceneCallback iOnLoaded) {
    HOT_PATCH(CBus, SaveSceneLoadedCallback, iSceneName, iOnLoaded);
    // An empty callback isn't stored, and it doesn't remove one that was saved earlier for the
    // scene. A new callback replaces the earlier one.
    if (iSceneName.empty() || !iOnLoaded) return false;
    _afterSceneLoadedCaches[std::string(iSceneName)] = std::move(iOnLoaded);
    return true;
}

CBus::SceneCallback CBus::GetSceneLoadedCallback(std::string_view iSceneName) const {
    return ClassExtend::Get(_afterSceneLoadedCaches, std::string(iSceneName));
}

bool CBus::RemoveSceneLoadedCallback(std::string_view iSceneName) {
    HOT_PATCH(CBus, RemoveSceneLoadedCallback, iSceneName);
    return _afterSceneLoadedCaches.erase(std::string(iSceneName)) > 0;
}

void CBus::AfterSceneLoaded(engine::Scene& scene, LoadMode loadSceneMode) {
    HOT_PATCH(CBus, AfterSceneLoaded, scene, loadSceneMode);
    // Ignores a scene that is no longer the last one requested.
    if (scene.name != _loadSceneName) return;
    if (_isSetLoadSceneActive) engine::SceneManager::Get().SetActiveScene(scene);
    CallSceneLoadedCallback(scene, loadSceneMode);
}

void CBus::CallSceneLoadedCallback(engine::Scene& scene, LoadMode mode) {
    // Taken out of the map before the call. It runs once even if both `OnSceneLoaded` and
    // `AfterSceneLoaded` get here, and it can save another callback for the same scene.
    const auto waiting = _afterSceneLoadedCaches.extract(scene.name.Str());
    if (!waiting.empty()) waiting.mapped()(scene, mode);
}

// Prepares a load on behalf of the pool. An additive load only needs its bundle. A full one also
// takes over its waiting actions, clears the old scene if that is still to be done, and unloads
// the old bundle before it loads the new one.
void CBus::ScenePreLoad(const SceneInfo& info, const String& leftScene) {
    // Values of 0 or less skip the collection. 1 leads to `GC(false, false)`, 2 to `GC(true,
    // false)` and 3 to `GC(true, true)`.
    const std::int32_t patchCleanUp = GameSetting::Instance().WIP_BDHU_GC_CROSS_SCENE;
    if (info.Options.mode == LoadMode::Single && patchCleanUp > 0) {
        if (BDHUManager* patches = BDHUManager::Instance())
            patches->GC(patchCleanUp == 2 || patchCleanUp == 3, patchCleanUp == 3);
    }
    auto& resources = Get<ResManager>();
    const String path = BundlePathOf(info.SceneName);
    if (info.Options.mode == LoadMode::Additive) {
        if (!path.IsNullOrEmpty()) resources.LoadScene(path, info.SceneName);
        return;
    }
    if (auto waiting = _waitingActions.extract(info.SceneName.Str())) {
        callbackChangeSence = std::move(waiting.mapped().insteadOfPanel);
        callbackChangeSenceDefaultPanel = std::move(waiting.mapped().afterPanel);
    }
    resources.StopPreload();
    // Does nothing if the clearing begun by `ChangeScene` still lasts. If another scene has
    // started since, its `InitParams` ended that clearing, and this call clears that scene.
    if (GameSetting::Instance().runMode != "trainSceneDebug") Clear();
    OEF::Instance().pauses.Clear();
    OEF::Instance().isEffectPause = false;
    if (const String leftPath = BundlePathOf(leftScene); !leftPath.IsNullOrEmpty()) {
        resources.UnloadScene(leftPath, leftScene);
    } else if (!IsClearing) {
        // `Clear` leaves `IsClearing` set, so this is reached only if the run mode skipped it and
        // the scene being left has no bundle.
        resources.ReleaseSoftKeys();
    }
    if (!path.IsNullOrEmpty()) resources.LoadScene(path, info.SceneName);
    _loadSceneName = info.SceneName;
    // Looked up after `Clear`, so this manager must be registered with an operation that keeps it.
    Get<TrainScenes>().SetBgSceneName(info.SceneName);
}

void CBus::OnSceneLoaded(SceneLoadStatus status, SceneInfo& info) {
    if (status != SceneLoadStatus::Ok) {
        Log::Error(Format("场景加载失败!(Status:{0})", status));
        // If the request was refused because the scene is already there, that scene still uses the bundle.
        const SceneInfo* known = _scenePool->GetSceneInfo(info.SceneName);
        // A different `SceneInfo` under the same name belongs to the scene that was there first.
        // If the pool has none, or this very one, the load itself has failed and its bundle can
        // go.
        if (known != nullptr && known != &info) return;
        ReleaseBundleOf(info.SceneName);
        if (info.Options.mode == LoadMode::Single) ReturnToLogin(info.SceneName);
        return;
    }
    if (info.Target) CallSceneLoadedCallback(*info.Target, info.Options.mode);
}

// After a failed load, the old scene is still there but can't go on: its managers are cleared and its panels closed.
void CBus::ReturnToLogin(std::string_view failedScene) {
    // Nothing is done if the old scene wasn't cleared, if another change is waiting and will
    // replace it, if no session is set, or if login itself failed, since requesting it again could
    // fail in the same way.
    if (!IsClearing || !_waitingActions.empty() || session == nullptr || failedScene == loginScene) return;
    // These belong to the scene that failed and must not run in the login scene.
    callbackChangeSence = callbackChangeSenceDefaultPanel = nullptr;
    currentScene = engine::SceneManager::Get().ActiveScene().name;
    if (currentScene != loginScene) return session->ReturnToLogin();
    // The login scene is still active but has been cleared, so it is awakened again in place. A
    // request to load it would be refused because it is already there.
    if (SceneBase* login = FindSceneBehaviour(loginScene)) login->Awake_inner();
}

void CBus::OnSceneLoadProgress(SceneInfo& info, float progress) {
    if (Find<PanelHost>() == nullptr) {
        Log::Error("GetManager() Failed(UIManager)!");
        return;
    }
    Get<LoadingScreen>().SetLoadingPercent(info, progress);
}

void CBus::ReleaseBundleOf(std::string_view sceneName) const {
    const String path = BundlePathOf(sceneName);
    auto* resources = Find<ResManager>();
    // A missing resource manager is accepted here, unlike in `ScenePreLoad`, where the lookup
    // throws.
    if (resources == nullptr || path.IsNullOrEmpty()) return;
    resources->UnloadResByType(path, ResType::Scene, ResManager::KeyOfScene(sceneName));
}

void CBus::RemoveScene(std::string_view sceneName) {
    HOT_PATCH(CBus, RemoveScene, sceneName);
    // `RemoveSceneAsync` gets no callback from here that could release the bundle later, so this
    // call does it.
    ReleaseBundleOf(sceneName);
    RemoveSceneAsync(sceneName);
}

void CBus::RemoveSceneAsync(std::string_view iSceneName, SceneUnloaded iOnUnloaded, SceneUnloadOptions iUnloadOptions) {
    HOT_PATCH(CBus, RemoveSceneAsync, iSceneName, iOnUnloaded, iUnloadOptions);
    CoroutineManager* routines =
        RoutinesFor(*this, Format("SceneName:{0} UnloadOptions:{1}", iSceneName, iUnloadOptions));
    if (routines != nullptr) routines->StartCoroutine(_scenePool->UnloadSceneAsync(iSceneName, std::move(iOnUnloaded)));
}

void CBus::RemoveAllRemainsScenes(SceneUnloadOptions iUnloadOptions) {
    HOT_PATCH(CBus, RemoveAllRemainsScenes, iUnloadOptions);
    CoroutineManager* routines = RoutinesFor(*this, Format("UnloadOptions:{0}", iUnloadOptions));
    if (routines != nullptr) routines->StartCoroutine(_scenePool->UnloadAllRemainsScenes());
}

void CBus::ResetAllRemainsScenes() {
    HOT_PATCH(CBus, ResetAllRemainsScenes);
    _scenePool->ResetAllRemainsScenes();
}

String CBus::GetSceneInfo(std::string_view sceneName) {
    const SceneRenderSettings* scenes = SceneRenderSettings::GetInstance();
    // A missing settings object and an unknown scene both give a null path, which the callers
    // treat as having no bundle.
    const SceneRenderSettingsData* settings = scenes == nullptr ? nullptr : scenes->GetSettings(sceneName);
    return settings == nullptr ? String() : settings->scenePath;
}

}  // namespace rail
