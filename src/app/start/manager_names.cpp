/*
 * Publishes the bus names of the managers as constants of one registered class, so that scripts
 * can name a manager without spelling its string. The names sit in one array, which
 * DescribeManagerNames walks once, adding a static field for each element. DescribeStart calls it
 * while the start-up classes are being described. Nothing here creates or looks up a manager. That
 * is done by RegisterOnBus, from its own table in registration_order.cpp, so a manager that is
 * created there and used by scripts needs a line in both places.
 */
#include "app/start/start_classes.h"
#include "base/registry/class_builder.h"
#include "battle/actions/hit_test_manager.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_test_manager.h"
#include "battle/levels/level_manager.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/units/unit_manager.h"
#include "battle/view/effects/effect_manager.h"
#include "battle/view/effects/figure_effects.h"
#include "battle/view/effects/particle_manager.h"
#include "battle/view/effects/post_effects.h"
#include "battle/view/effects/shake_manager.h"
#include "battle/view/info/battle_info_manager.h"
#include "battle/view/scenery/camera_manager.h"
#include "battle/view/screen/battle_ui_manager.h"
#include "battle/view/screen/mouse_manager.h"
#include "battle/weather/weather_manager.h"
#include "core/events/event_manager.h"
#include "core/lua/lua_manager.h"
#include "core/routines/coroutine_manager.h"
#include "data/manager/data_manager.h"
#include "devtools/simulator/zelt_air_manager_for_simulator.h"
#include "framework/pools/pool_manager.h"
#include "home/creatures/home_creature_manager.h"
#include "home/managers/home_character_manager.h"
#include "home/managers/home_station_store_manager.h"
#include "home/managers/main_scene_character_manager.h"
#include "home/rooms/home_manager.h"
#include "minigames/monopoly_manager.h"
#include "online/sdk/channel_wendrel_mgr.h"
#include "online/server/server_connect_manager.h"
#include "resources/loading/res_manager.h"
#include "resources/lod/display_manager.h"
#include "resources/lod/lod_asset_load_manager.h"
#include "resources/scenes/layer_manager.h"
#include "script/logic/logic_manager.h"
#include "story/guidance/guildance_manager.h"
#include "story/guides/guide_manager.h"
#include "story/map/map_session_manager.h"
#include "story/plot/plot_manager.h"
#include "story/plot/time_line_camera_manager.h"
#include "train/bodies/home_coach_factory_manager.h"
#include "train/bodies/home_train_manager.h"
#include "train/cameras/train_camera_manager.h"
#include "train/environment/train_effect_manager.h"
#include "train/environment/train_envir_param_manager.h"
#include "train/scenery/home_scene_manager.h"
#include "train/scenery/timeline_manager.h"
#include "train/world/home_time_manager.h"
#include "train/world/main_manager.h"
#include "train/world/slice_scene_manager.h"
#include "train/world/train_manager.h"
#include "ui/audio/sound_manager.h"
#include "ui/localisation/language_manager.h"
#include "ui/localisation/translate_manager.h"
#include "ui/media/video_manager.h"
#include "ui/notices/notice_manager.h"
#include "ui/panels/loading_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail {

namespace {

// An empty type that only gives the registry something to attach the constants to. It has no
// members of its own, because the fields registered under it point into the array below and not
// into an object.
class ManagerName {};

// All manager names, including those that only some scenes register. Where there is no class, scripts may bring one.
const String names[] = {
    logic::LogicManager::busName,
    DataManager::busName,
    ResManager::busName,
    ui::SoundManager::busName,
    ui::UIManager::busName,
    online::ServerConnectManager::busName,
    CoroutineManager::busName,
    battle::ReplayManager::busName,
    "InstallManager",
    "HotfixManager",
    EventManager::busName,
    story::PlotManager::busName,
    battle::WeatherManager::busName,
    story::GuildanceManager::busName,
    story::GuideManager::busName,
    ui::VideoManager::busName,
    online::GSDKManager::busName,
    battle::EffectManager::busName,
    ui::LoadingManager::busName,
    ui::LanguageManager::busName,
    ui::TranslateManager::busName,
    LuaManager::busName,
    train::TimelineManager::busName,
    story::TimeLineCameraManager::busName,
    LodAssetLoadManager::busName,
    battle::UnitManager::busName,
    battle::LevelManager::busName,
    battle::BattleControlManager::busName,
    battle::HitTestManager::busName,
    battle::BattleInfoManager::busName,
    battle::MouseManager::busName,
    LayerManager::busName,
    battle::CameraManager::busName,
    battle::BattleUIManager::busName,
    battle::ShakeManager::busName,
    battle::GhostEffectManager::busName,
    battle::PostEffectManager::busName,
    home::HomeManager::busName,
    home::HomeCharacterManager::busName,
    train::HomeTimeManager::busName,
    "BehaviorTreeMgr",
    PoolManager::busName,
    battle::BattleTestManager::busName,
    train::HomeTrainManager::busName,
    home::HomeStationStoreManager::busName,
    home::MainSceneCharacterManager::busName,
    train::HomeCoachFactoryManager::busName,
    train::TrainCameraManager::busName,
    home::HomeCreatureManager::busName,
    "AdvManager",
    train::MainManager::busName,
    train::HomeSceneManager::busName,
    "HomeMissionManager",
    train::TrainEnvirParamManager::busName,
    battle::LockStepManager::busName,
    train::TrainManager::busName,
    train::SliceSceneManager::busName,
    train::TrainEffectManager::busName,
    MonopolyManager::busName,
    "WasteLandManager",
    story::MapSessionManager::busName,
    DisplayManager::busName,
    "SceneBuildManager",
    ui::NoticeManager::busName,
    "VolleyGameManager",
    "QVTrainManager",
    "TrainBattleUnitManager",
    "QVEffectManager",
    "QVEnvirManager",
    battle::ParticleManager::busName,
    ZeltAirManagerForSimulator::busName,
    "GameSdkMgr",
};

}  // namespace

// The field name and the field value come from the same element, so they can't drift apart:
// "InstallManager" gives a field InstallManager whose value is "InstallManager". A listed name
// doesn't promise that RegisterOnBus can make the manager. battle::WeatherManager, for example, is
// listed here but has no row in that table, and asking for such a name there throws.
void DescribeManagerNames(ClassRegistry& classes) {
    // No base class is given, unlike for the behaviours in start_classes.cpp, since this class
    // holds nothing but constants.
    auto constants = classes.Add<ManagerName>("ManagerName");
    // The loop variable has to be a reference. StaticField is given the address of the string, and
    // with a copy that address would be dead after each pass. The array has static storage, so its
    // elements stay at the same address for the whole run. The order of the array decides only the
    // order in which the fields are added, not the order in which managers start. Keep the names
    // unique, because a repeated one would add the same field twice.
    for (const String& name : names) constants.StaticField(name, &name);
}

}  // namespace rail
