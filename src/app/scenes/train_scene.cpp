/*
 * Connects a train map to the managers on the bus and disconnects it again. Awake adds the
 * managers that are lacking, sets up culling and hands the map's objects to the journey, Start
 * looks up the streamer, and FixedUpdate drives culling and streaming. OnDestroy reverses this
 * with the help of sceneAddManager, where Awake noted what it added. Reg is a separate way in,
 * which fills the bus and loads the scripts for a map that runs alone.
 */
#include "app/scenes/train_scene.h"

#include "app/start/registration_order.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "core/settings/screen_metrics.h"
#include "core/util/class_extend.h"
#include "engine/lua/environment.h"
#include "engine/media/audio.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/time/callback.h"
#include "resources/lod/lod_group_manager.h"
#include "train/environment/train_envir_param_manager.h"
#include "train/world/main_manager.h"
#include "train/world/main_objects.h"
#include "train/world/root_culling.h"
#include "train/world/train_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail {

using LODGroupIJob::LODGroupManager;

namespace {

using Operation = CBus::OperationType;

// An entry with a script table is registered through that table's name and idHead, and its
// operation isn't read. The others are registered with their operation, and idHead isn't read.
struct StandAloneEntry {
    const char* name;
    Operation operation;
    const char* scriptTable = nullptr;  // the display name of a factory that scripts define
    std::int32_t idHead = 0;
};

// Registered from top to bottom, so the order of the lines is the order on the bus.
constexpr StandAloneEntry standAloneEntries[] = {
    {"TrainManager", Operation::Destroy},
    {"TrainCameraManager", Operation::Destroy},
    {"LoadingManager", Operation::Destroy},
    {"LodAssetLoadManager", Operation::Destroy},
    {"ResManager", Operation::Destroy},
    {"SoundFactory", Operation::None},
    {"SoundManager", Operation::Destroy},
    {"UIManager", Operation::Destroy},
    {"EventManager", Operation::Destroy},
    {"DataManager", Operation::None},
    {"LanguageManager", Operation::None},
    {"TrainEnvirParamManager", Operation::Destroy},
    {"MonopolyMapFactory", Operation::Clear},
    {"MonopolyGridFactory", Operation::Clear},
    {"JigsawFactory", Operation::Clear},
    {"TranslateManager", Operation::Destroy},
    {"ZeltAirManagerForSimulator", Operation::None},
    {"LogicManager", Operation::None},
    {"LogicFactory", Operation::Clear},
    {"CoroutineManager", Operation::Destroy},
    {"LuaManager", Operation::None},
    {"GuideManager", Operation::Destroy},
    {"ConfigFactory", Operation::Clear},
    {"TrainRoadMsgFactory", Operation::Clear},
    {"HomeLineFactory", Operation::Clear},
    {"HomeStationFactory", Operation::None, "车站工厂", 830},
    {"UnitViewFactory", Operation::Clear},
    {"ParagraphFactory", Operation::Clear},
    {"PlotManager", Operation::Clear},
    {"PlotFactory", Operation::Clear},
    {"MapSessionFactory", Operation::Clear},
    {"MapNeedleFactory", Operation::Clear},
    {"MapEventFactory", Operation::Clear},
    {"MapSessionManager", Operation::Destroy},
    {"DisplayManager", Operation::Clear},
    {"TrainEffectManager", Operation::Clear},
    {"MonopolyManager", Operation::None},
    {"TextFactory", Operation::None, "文本工厂", 806},
    {"PlaygroundFactory", Operation::None},
};

// Decides at both ends of the scene's life: alone, the map isn't handed to a journey, and the
// whole bus is destroyed with it.
bool IsStandAlone() { return GameSetting::Instance().runMode == "trainSceneDebug"; }

// Null if the bus has no train manager or if that one holds no journey. OnDestroy tests for this,
// since a map that runs alone may have neither.
train::InternalTrainManager* FindJourney() {
    const auto* facade = CBus::Instance().Find<train::TrainManager>();
    return facade == nullptr ? nullptr : facade->InternalTrainManager.Get();
}

}  // namespace

// The factories must be on the bus before the scripts and RegFactoryProperties fill in their
// properties, and the script delegates are bound last, when the scripts they refer to have been
// loaded.
void TrainScene::Reg() {
    HOT_PATCH(TrainScene, Reg);
    CBus& bus = CBus::Instance();
    for (const StandAloneEntry& entry : standAloneEntries) {
        if (entry.scriptTable != nullptr) {
            bus.RegFactoryOutside(entry.name, entry.scriptTable, entry.idHead);
        } else {
            RegisterOnBus(entry.name, entry.operation, *this);
        }
    }
    engine::LuaEnvironment& lua = bus.luaEnv();
    const std::string tables = "Assets/GameRes/Script/FactoryRegister/";
    // Added before the first Require, so that the scripts below can be found through it.
    lua.AddLoader(LuaLoaderAndroid);
    lua.Require("TrainSceneMain");
    lua.Require(tables + "ModRegister");
    bus.RegFactoryProperties();
    lua.Require(tables + "PropertyRegisterLite");
    for (const char* factory : {"ConfigFactory", "HomeLineFactory", "HomeStationFactory", "TextFactory"}) {
        lua.Require(tables + "Propertys/" + factory);
    }
    bus.Get<ui::UIManager>().GetCanvas();
    UpdateScreenMetrics();
    bus.Get<LuaManager>().InitLuaDelegate();
}

String TrainScene::LuaLoaderAndroid(std::string_view fileName) {
    // Refuses any name that contains two dots in a row, even "a..b", so that a name can't lead up
    // and out of the script folder. "TrainSceneMain" becomes GameRes/Script/TrainSceneMain.lua
    // below the data path.
    if (fileName.find("..") != fileName.npos) return {};
    const auto script =
        engine::Files::Find(engine::Application::Get().dataPath + "/GameRes/Script/" + std::string(fileName) + ".lua");
    return script && !script->empty() ? String(*script) : String();
}

void TrainScene::Awake() {
    AddMissingManager<train::SliceSceneManager>();
    AddMissingManager<train::TrainEnvirParamManager>();
    // Only managers that this visit added are in the list. Those already on the bus keep the state
    // they have.
    for (const Ref<ManagerBase>& manager : sceneAddManager) manager->InitParams();
    // OEF outlives the scene, so pauses left from before would otherwise hold up the new map.
    OEF::Instance().pauses.Clear();
    OEF::Instance().isEffectPause = false;

    displayManager = CBus::Instance().Find<DisplayManager>();
    if (displayManager) WatchMap();
    if (!IsStandAlone()) HandMapToJourney();
}

// Adds a manager only if the bus has none by that name, so a second visit to the map doesn't
// register it twice. The bus takes over the new object, which is why the reference for
// sceneAddManager is then fetched from the bus.
template <class T>
void TrainScene::AddMissingManager() {
    CBus& bus = CBus::Instance();
    if (bus.FindManager(T::busName) != nullptr) return;
    bus.RegManager(Make<T>(), Operation::Clear);
    sceneAddManager.emplace_back(bus.GetManager(T::busName));
}

void TrainScene::WatchMap() {
    const String map = TrainScenes::TRAIN_MAP_SCENE_NAME();
    GOCullingWatcher& watcher =
        displayManager->AddWatcher(*Ref(tran_camera->GetChild(0).GetComponent<engine::Camera>()), map);
    watcher.defaultEnableDistance = 0;
    watcher.iterationSpeed = train::MainManager::isSliceLoad() ? 10 : 300;
    // The roots are updated at once, so the first frames don't wait for the watcher's gradual
    // passes.
    train::WatchRoots(Owner().GetScene(), watcher, {.updateNow = true});
    // Once more when the camera has reached the train.
    delayAction = OEF::Instance().DelayCall(10, [watcher = Ref(watcher)] {
        // The watcher may have been removed before the delay is over, hence the test.
        if (watcher) watcher->Debug_FullUpdate(true);
    });
}

void TrainScene::HandMapToJourney() const {
    const Ref<train::InternalTrainManager> journey = FindJourney();
    // The journey gets its objects first, because InitAllSkin below works on what it was given
    // here.
    journey->InitBase(go_brakeEffect.Get(), go_speedEffect.Get(), go_speedEffectHide.Get(), tran_camera.Get(),
                      go_car.Get(), go_lightingEffect.Get());
    journey->IsInTrainMap = true;
    // The main listener goes off before the camera's comes on, so the two don't hear at the same
    // time. OnDestroy turns the main one on again.
    train::EnableMainListener(false);
    ClassExtend::AddComponentIfNoExist<engine::AudioListener>(*tran_camera).SetEnabled(true);
    journey->InitAllSkin();
}

void TrainScene::Start() {
    dayOpenLightTime = train::DefaultConfigRecord().dayOpenLightTime;
    nightOpenLightTime = train::DefaultConfigRecord().nightOpenLightTime;
    // Looked up on the bus rather than in sceneAddManager, since the streamer may come from an
    // earlier visit. Until this has run, FixedUpdate finds null and skips it.
    sliceSceneManager = CBus::Instance().Find<train::SliceSceneManager>();
}

void TrainScene::FixedUpdate() {
    if (displayManager) displayManager->FixedUpdate();
    if (sliceSceneManager) sliceSceneManager->FixedStep();
}

void TrainScene::OnDestroy() {
    // Done before the test below, because it must happen even when the bus is already gone.
    LODGroupManager::Clean();
    // When the whole game shuts down, the managers are being taken down by the bus itself, and
    // asking for them here would come too late.
    if (!CBus::HasInstance() || CBus::Instance().IsDestroying) return;
    // The delayed update is cancelled before its watcher is removed, so it can't run for a map
    // that has ended.
    if (delayAction) OEF::Instance().Remove(*delayAction);
    if (displayManager) displayManager->RemoveWatcher(TrainScenes::TRAIN_MAP_SCENE_NAME());
    // The streamer stays on the bus, so a later visit doesn't add it, but must clear it all the same.
    if (sliceSceneManager && std::ranges::count(sceneAddManager, sliceSceneManager) == 0) {
        sceneAddManager.emplace_back(sliceSceneManager);
    }
    for (const Ref<ManagerBase>& manager : sceneAddManager) {
        if (manager) engine::Callback::Run([&] { manager->Clear(); });
    }
    if (train::InternalTrainManager* journey = FindJourney()) {
        journey->IsInTrainMap = false;
        journey->ClearAllSkin();
    }
    train::EnableMainListener(true);
    // A map that runs alone owns the bus in effect and ends it. Otherwise the bus serves the next
    // scene, and only the player's settings are loaded again.
    if (IsStandAlone()) {
        CBus::Instance().Destroy();
    } else {
        GameSetting::Instance().LoadPlayerConfig();
    }
}

}  // namespace rail
