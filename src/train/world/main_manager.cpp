/*
 * Switches the main scene and keeps track of which one is current, pending or still loading. A
 * request goes through SwitchAfter, at once or after a countdown in CantPauseUpdate, to
 * DelayLoadScene, which unloads the old scene and requests the new one. AfterSceneLoaded and
 * AfterSceneUnloaded finish the work, and have to cope with switches that overtake each other. The
 * caller's callback waits in luaAfterSceneLoad until its scene is ready. SetTrainViewFilter runs
 * the scan-line effect that accompanies a switch.
 */
#include "train/world/main_manager.h"

#include <utility>

#include "base/text/lower_case.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "core/util/class_extend.h"
#include "data/framework/factory_base.h"
#include "engine/animation/animator.h"
#include "engine/log/log.h"
#include "engine/render/camera.h"
#include "engine/time/loop.h"
#include "engine/tween/value_tween.h"
#include "resources/effects/scene_filters.h"
#include "resources/loading/held_assets.h"
#include "resources/lod/lod_asset_load_manager.h"
#include "resources/scenes/scene_pool.h"
#include "train/bodies/home_coach_factory_manager.h"
#include "train/bodies/home_train_manager.h"
#include "train/environment/train_envir_param_manager.h"
#include "train/scenery/timeline_manager.h"
#include "train/world/main_objects.h"
#include "train/world/slice_scene_manager.h"
#include "train/world/train_manager.h"
#include "ui/panels/loading_manager.h"

namespace rail::train {

using engine::Log;
using engine::SceneManager;

// Factories keep destroyed products until the next scene starts, which may be hours away on the map.
static void FreeSpentProducts() {
    for (const char* name :
         {"AFKEventFactory", "HomeCoachSkinFactory", "HomeWeaponFactory", "MapEventFactory", "MapSessionFactory"}) {
        // A factory that isn't found is skipped.
        if (FactoryBase* factory = CBus::Instance().FindFactory(name)) factory->FreeDestroyedProducts();
    }
    OEF::Instance().debuggingObject = nullptr;
}

bool MainManager::isSliceLoad() { return GameSetting::Instance().IsUseTrainMap2(); }

void MainManager::Start() {
    HOT_PATCH(MainManager, Start);
    changeSceneEffectPre = DefaultConfigRecord().changeSceneEffectTime;
    cam = engine::GameObject::Find("EnvCamera");
    // This link drives the countdown of delayed switches; without it only switches with a delay of
    // 0 would happen.
    OEF::Instance().AddCantPauseLink(*this, {"MainManager.CantPauseUpdate", [this] { CantPauseUpdate(); }});
}

// "TrainMap" is an alias for the real name of the map scene. A scene that is already pending is
// refused with a log entry, and the earlier request keeps its callback. Asking for the current
// scene cancels a pending switch and turns the effect off instead of loading again.
void MainManager::SetTrainMode(bool sta, const String& scene, std::int32_t delayPer,
                               std::function<void()> sceneLoadCallback) {
    HOT_PATCH(MainManager, SetTrainMode, sta, scene, delayPer, sceneLoadCallback);
    const bool isMap = scene == "TrainMap";
    const String wanted = isMap ? TRAIN_MAP_SCENE_NAME() : scene;
    if (!isMap) EnableMainListener(true);
    if (wanted == readyLoadScene) {
        Log::Error("重复加载" + wanted.Str());
        return;
    }
    // Stored before SwitchAfter, which starts the load at once when the delay is 0.
    luaAfterSceneLoad = std::move(sceneLoadCallback);
    if (EqualsIgnoringCase(wanted, curSceneName)) {
        ForgetSwitch();
        SetTrainViewFilter(0, false);
    } else {
        SwitchAfter(wanted, delayPer, true);
    }
}

// Cancels a switch that is still counting down. A load that has already been requested goes on.
void MainManager::ForgetSwitch() {
    readyLoadScene = "";
    curDelayLoadingTime = 0;
}

void MainManager::DelayLoading(const String& scene, std::int32_t delayPer, bool isAdd) {
    HOT_PATCH(MainManager, DelayLoading, scene, delayPer, isAdd);
    luaAfterSceneLoad = nullptr;  // that of an earlier request
    SwitchAfter(scene, delayPer, isAdd);
}

// The delay counts calls of CantPauseUpdate: with 3 the load starts on the third call, with 0
// right here. A new request replaces a pending one.
void MainManager::SwitchAfter(const String& scene, std::int32_t delayPer, bool isAdd) {
    isAddScene = isAdd;
    readyLoadScene = scene;
    curDelayLoadingTime = delayPer;
    if (delayPer == 0) DelayLoadScene(scene, isAdd);
}

void MainManager::CantPauseUpdate() {
    HOT_PATCH(MainManager, CantPauseUpdate);
    if (curDelayLoadingTime > 0 && --curDelayLoadingTime == 0) DelayLoadScene(readyLoadScene, isAddScene);
}

// The name is taken by value because CantPauseUpdate passes readyLoadScene, which ForgetSwitch
// clears before the name is used. Until the last line curSceneName still means the outgoing scene,
// and the recycling and unloading below rely on that.
void MainManager::DelayLoadScene(String scene, bool isAdd) {
    HOT_PATCH(MainManager, DelayLoadScene, scene, isAdd);
    ForgetSwitch();
    SceneManager& scenes = SceneManager::Get();
    // The exchange makes sure that the unload handler is registered only once, however many
    // switches follow.
    if (!std::exchange(_watchesUnloads, true)) {
        scenes.OnSceneUnloaded(*this, [this](engine::Scene& unloaded) { AfterSceneUnloaded(unloaded); });
    }
    auto* factory = _cbus->Find<HomeCoachFactoryManager>();
    const bool isInFactory = factory != nullptr && !curSceneName.IsNullOrEmpty() && factory->sceneName == curSceneName;
    if (isInFactory) factory->Recycle();  // its scene would take the train along
    // An outgoing scene that can't be found here is dealt with in AfterSceneLoaded once its load
    // ends.
    engine::Scene* shown = curSceneName.IsNullOrEmpty() ? nullptr : scenes.FindScene(curSceneName);
    if (shown != nullptr) scenes.UnloadSceneAsync(*shown);
    // A map that is still loading holds nothing yet, and releasing it would unload the bundle that it loads from.
    if (!_isAwaitingScene || curSceneName != TRAIN_MAP_SCENE_NAME()) UnloadLastScene(curSceneName);

    RequestScene(scene, isAdd);
    curSceneName = scene;
}

// The callback holds a Ref because the load may finish after this manager is gone. Only an
// additive request sets _isAwaitingScene, which IsShown and AfterSceneUnloaded consult.
void MainManager::RequestScene(const String& scene, bool isAdd) {
    const auto afterLoad = [self = Ref(*this)](engine::Scene& loaded, engine::LoadMode mode) {
        if (self) self->AfterSceneLoaded(loaded, mode);
    };
    _isAwaitingScene = isAdd;
    if (isAdd) {
        _cbus->AddScene(scene, {.remains = true}, afterLoad);
    } else {
        _cbus->ChangeScene(scene, {}, {}, afterLoad);
    }
}

// Leaving any scene but the map only clears the timeline's resources. Leaving the map also
// releases its LOD assets, environment parameters, scene resources and, where a SliceSceneManager
// exists, its chunks.
void MainManager::UnloadLastScene(const String& scene) {
    HOT_PATCH(MainManager, UnloadLastScene, scene);
    if (scene != TRAIN_MAP_SCENE_NAME()) {
        _cbus->Get<TimelineManager>().ClearRes();
        return;
    }
    LodAssetLoadManager::Clean();
    _cbus->Get<TrainEnvirParamManager>().Unload();
    BusResources().UnloadScene(scene, scene);
    if (auto* chunks = _cbus->Find<SliceSceneManager>()) {
        chunks->UnloadAll();
        chunks->HoldLoadingChunks();
    }
}

// Compares the loaded scene with curSceneName to tell a wanted load from an overtaken one. The
// wanted scene becomes active, then the callback runs, directly or by way of OnTrainMapLoaded, and
// the effect fades out.
void MainManager::AfterSceneLoaded(engine::Scene& scene, engine::LoadMode mode) {
    HOT_PATCH(MainManager, AfterSceneLoaded, scene, mode);
    const bool isCurrent = scene.name == curSceneName;
    if (mode == engine::LoadMode::Additive) {
        _cbus->Get<ui::LoadingManager>().RemoveSceneInfo(ui::LoadingManager::MAIN_SCENE_INFO());
        if (!isCurrent) {
            // A later switch overtook this load, and so couldn't unload the scene. Until it is gone, nobody may find
            // its objects in place of the new scene's.
            for (std::size_t i = 0; i < scene.Roots().size(); ++i) scene.Roots()[i]->SetActive(false);
            SceneManager::Get().UnloadSceneAsync(scene);
            return;
        }
    }
    // Cleared before the callback runs, so that IsShown can already report the new scene there.
    _isAwaitingScene = false;
    // Before the callback, so that what it creates belongs to this scene.
    if (isCurrent) SceneManager::Get().SetActiveScene(scene);

    if (scene.name != TRAIN_MAP_SCENE_NAME()) {
        if (isCurrent) RunLoadCallback();
    } else {
        _cbus->Get<TrainManager>().InternalTrainManager->IsInTrainMap = true;
        // With slices the map is ready only once its chunks are in, so the callback has to wait;
        // otherwise the loaded scene is enough. The camera is set before Start so that the chunks
        // have it from the beginning.
        if (isSliceLoad()) {
            auto& chunks = _cbus->Get<SliceSceneManager>();
            chunks.targetCam = engine::Camera::Main();
            chunks.Start();  // ends in `OnTrainMapLoaded`
        } else {
            RunLoadCallback();
        }
    }
    SetTrainViewFilter(static_cast<float>(changeSceneEffectPre), false);
}

void MainManager::AfterSceneUnloaded(engine::Scene& scene) {
    HOT_PATCH(MainManager, AfterSceneUnloaded, scene);
    // An unload can end after the bus is gone, and the lines below need the bus.
    if (!CBus::HasInstance()) return;
    const auto* train = CBus::Instance().Find<TrainManager>();
    const engine::Transform* rig = train == nullptr ? nullptr : train->CameraRig();
    // The train's camera rig is switched off only when the map goes, not with other scenes.
    if (rig != nullptr && scene.name == TRAIN_MAP_SCENE_NAME()) rig->Owner().SetActive(false);

    const auto* home = CBus::Instance().Find<HomeTrainManager>();
    // The home train returns to its local origin unless something else is using it.
    if (home != nullptr && home->trainTran && !home->isOtherUse) home->trainTran->SetLocalPosition({});
    FreeSpentProducts();
    // The bus ignores a request for a scene that is still unloading.
    if (_isAwaitingScene && scene.name == curSceneName) RequestScene(curSceneName, true);
}

void MainManager::OnTrainMapLoaded() {
    HOT_PATCH(MainManager, OnTrainMapLoaded);
    RunLoadCallback();
}

// The callback is taken out before it is called, so it runs at most once and may itself request a
// switch with a new callback.
void MainManager::RunLoadCallback() {
    if (!readyLoadScene.IsNullOrEmpty()) return;  // it belongs to the delayed switch
    if (const auto callback = std::exchange(luaAfterSceneLoad, nullptr)) callback();
}

// Drops the pending switch, its callback and the current name. An additive load still under way
// then no longer matches and is unloaded when it ends.
void MainManager::SetBgSceneName(const String& scene) {
    TrainScenes::SetBgSceneName(scene);
    ForgetSwitch();
    luaAfterSceneLoad = nullptr;
    curSceneName = "";
    _isAwaitingScene = false;
}

// The time is in frames at the target rate: 30 frames at 60 per second last 0.5 seconds. A rate
// that isn't positive counts as 60. With status true the power rises from 0 to 1 and the effect
// stays on; with false it falls from 1 to 0 and the effect is disabled. Time 0 with status false
// disables it at once.
void MainManager::SetTrainViewFilter(float time, bool status) {
    HOT_PATCH(MainManager, SetTrainViewFilter, time, status);
    auto* panels = _cbus->Find<PanelHost>();
    engine::Camera* camera = panels == nullptr ? nullptr : panels->UICamera();
    if (camera == nullptr) {
        Log::Error(panels == nullptr ? "找不到MainManager的Cam" : "找不到uIManager.UICamera ");
        return;
    }
    auto& lines = ClassExtend::AddComponentIfNoExist<VHSEffect>(*camera);
    // Otherwise two tweens would write ScanPower, and an older fade could disable the effect at
    // its end.
    if (tween) tween->Kill();
    lines.SetEnabled(status || time != 0);
    if (!lines.IsEnabled()) return;

    const int targetRate = engine::Loop::Get().targetFrameRate;
    // Time 0 gets here only with status true, and counts as one frame.
    const float seconds = (time == 0 ? 1 : time) / static_cast<float>(targetRate > 0 ? targetRate : 60);
    lines.ScanPower = status ? 0 : 1;
    tween = engine::TweenTo<float>(
        &lines, [&lines] { return lines.ScanPower; }, [&lines](float power) { lines.ScanPower = power; },
        status ? 1 : 0, seconds);
    if (!status) tween->onComplete = [&lines] { lines.SetEnabled(false); };
}

// A cleared curSceneName matches any scene whose target is loaded, since SetBgSceneName leaves no
// name behind.
bool MainManager::IsShown(const String& scene) const {
    const SceneInfo* loaded = _cbus->scenePool().GetSceneInfo(scene);
    return loaded != nullptr && loaded->Target && !_isAwaitingScene &&
           (curSceneName == scene || curSceneName.IsNullOrEmpty());
}

// Ends the camera animation: clearing cameraTween lets MainEntrance move the monster and apply the
// gyroscope again. The animator is disabled so that it doesn't compete for the camera's transform.
void CameraTweenCallBack::CameraAniCallBack() {
    HOT_PATCH(CameraTweenCallBack, CameraAniCallBack);
    auto& main = CBus::Instance().Get<MainManager>();
    main.cameraTween = false;
    if (auto* animator = main.cam->GetComponent<engine::Animator>()) animator->SetEnabled(false);
}

}  // namespace rail::train
