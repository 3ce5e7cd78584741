/*
 * Builds the class `ManagerName` for the registry out of a table of strings. Each string gives one
 * static field, and it serves as both the field's name and its value: the field `UIManager` holds
 * "UIManager". The table is only text: adding a name here doesn't register a manager, and the bus
 * doesn't consult the table when it looks one up. A spelling that differs from the registered one
 * would therefore show only when a lookup by that constant fails.
 */
#include "base/registry/class_builder.h"
#include "core/bus/bus_classes.h"

namespace rail {

namespace {

// An empty type that only gives the registry something to attach the constants to.
class ManagerName {};

// All manager names, including those that only some scenes register.
const String names[] = {
    "LogicManager",
    "DataManager",
    "ResManager",
    "SoundManager",
    "UIManager",
    "ServerConnectManager",
    "CoroutineManager",
    "ReplayManager",
    "InstallManager",
    "HotfixManager",
    "EventManager",
    "PlotManager",
    "WeatherManager",
    "GuildanceManager",
    "GuideManager",
    "VideoManager",
    "GSDKManager",
    "EffectManager",
    "LoadingManager",
    "LanguageManager",
    "TranslateManager",
    "LuaManager",
    "TimelineManager",
    "TimeLineCameraManager",
    "LodAssetLoadManager",
    "UnitManager",
    "LevelManager",
    "BattleControlManager",
    "HitTestManager",
    "BattleInfoManager",
    "MouseManager",
    "LayerManager",
    "CameraManager",
    "BattleUIManager",
    "ShakeManager",
    "GhostEffectManager",
    "PostEffectManager",
    "HomeManager",
    "HomeCharacterManager",
    "HomeTimeManager",
    "BehaviorTreeMgr",
    "PoolManager",
    "BattleTestManager",
    "HomeTrainManager",
    "HomeStationStoreManager",
    "MainSceneCharacterManager",
    "HomeCoachFactoryManager",
    "TrainCameraManager",
    "HomeCreatureManager",
    "AdvManager",
    "MainManager",
    "HomeSceneManager",
    "HomeMissionManager",
    "TrainEnvirParamManager",
    "LockStepManager",
    "TrainManager",
    "SliceSceneManager",
    "TrainEffectManager",
    "MonopolyManager",
    "WasteLandManager",
    "MapSessionManager",
    "DisplayManager",
    "SceneBuildManager",
    "NoticeManager",
    "VolleyGameManager",
    "QVTrainManager",
    "TrainBattleUnitManager",
    "QVEffectManager",
    "QVEnvirManager",
    "ParticleManager",
    "ZeltAirManagerForSimulator",
    "GameSdkMgr",
};

}  // namespace

void DescribeManagerNames(ClassRegistry& classes) {
    auto constants = classes.Add<ManagerName>("ManagerName");
    // Passes the address of the table's element. The loop variable has to be a reference, since
    // the address of a copy would dangle after each round.
    for (const String& name : names) constants.StaticField(name, &name);
}

}  // namespace rail
