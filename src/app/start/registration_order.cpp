// The game's managers and factories, in registration and initialization order.

#include "app/start/registration_order.h"

#include <algorithm>

#include "app/start/entrance.h"
#include "app/start/game_session.h"
#include "battle/buffs/buff_factory.h"
#include "battle/cards/card_factory.h"
#include "battle/characters/character_sheets.h"
#include "battle/levels/level_factories.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/progression/character_factories.h"
#include "battle/replay/replay_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/snapshot_factory.h"
#include "battle/view/editor/edited_factories.h"
#include "battle/view/effects/effect_manager.h"
#include "battle/view/effects/particle_manager.h"
#include "battle/view/screen/mouse_manager.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/lua/lua_manager.h"
#include "core/routines/coroutine_manager.h"
#include "data/framework/factory_base.h"
#include "data/framework/record_rows.h"
#include "data/manager/data_manager.h"
#include "devtools/simulator/zelt_air_manager_for_simulator.h"
#include "engine/scene/game_object.h"
#include "framework/pools/pool_manager.h"
#include "home/creatures/home_creature_manager.h"
#include "home/managers/home_character_manager.h"
#include "home/managers/home_station_store_manager.h"
#include "home/managers/main_scene_character_manager.h"
#include "home/rooms/home_manager.h"
#include "minigames/monopoly_manager.h"
#include "online/server/protocol_factory.h"
#include "online/server/server_connect_manager.h"
#include "records/tables.h"
#include "resources/loading/res_manager.h"
#include "resources/lod/display_manager.h"
#include "resources/lod/lod_asset_load_manager.h"
#include "script/logic/logic_manager.h"
#include "story/guidance/guildance_manager.h"
#include "story/guides/guide_manager.h"
#include "story/map/map_session_manager.h"
#include "story/plot/plot_factory.h"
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
#include "train/world/train_manager.h"
#include "ui/audio/sound_factory.h"
#include "ui/audio/sound_manager.h"
#include "ui/localisation/language_manager.h"
#include "ui/localisation/translate_manager.h"
#include "ui/media/video_manager.h"
#include "ui/notices/notice_manager.h"
#include "ui/panels/loading_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail {

namespace {

using enum Enum_System::OperationType;

template <class T>
std::unique_ptr<FactoryBase> MakeFactory(const TableRows* table) {
    return Make<T>(table);
}

struct Entry {
    const char* name;
    Enum_System::OperationType operation;  // applied at each scene change
    std::unique_ptr<ManagerBase> (*makeManager)() = nullptr;
    const TableRows* table = nullptr;  // for factories
    std::unique_ptr<FactoryBase> (*makeFactory)(const TableRows* table) = MakeFactory<FactoryBase>;
    bool isKept = false;  // keep an instance that an earlier startup step registered
};

template <class T>
std::unique_ptr<ManagerBase> MakeManager() {
    return Make<T>();
}

std::unique_ptr<ManagerBase> MakeDataManager() {
    auto data = Make<DataManager>();
    data->characters = battle::CreateCharacterSheets(CBus::Instance());
    return data;
}

constexpr Entry entries[] = {
    {.name = "ParticleManager", .operation = Clear, .makeManager = MakeManager<battle::ParticleManager>},
    {.name = "LuaManager", .operation = None, .makeManager = MakeManager<LuaManager>},
    {.name = "DataManager", .operation = None, .makeManager = MakeDataManager},
    {.name = "VideoManager", .operation = Clear, .makeManager = MakeManager<ui::VideoManager>},
    {.name = "SoundManager", .operation = None, .makeManager = MakeManager<ui::SoundManager>},
    {.name = "UIManager", .operation = Clear, .makeManager = MakeManager<ui::UIManager>},
    {.name = "LockStepManager", .operation = Clear, .makeManager = MakeManager<battle::LockStepManager>},
    {.name = "ServerConnectManager", .operation = None, .makeManager = MakeManager<online::ServerConnectManager>},
    {.name = "LogicManager", .operation = Clear, .makeManager = MakeManager<logic::LogicManager>},
    {.name = "CoroutineManager", .operation = None},  // needs a host
    {.name = "ReplayManager", .operation = None, .makeManager = MakeManager<battle::ReplayManager>},
    {.name = "ResManager", .operation = None, .makeManager = MakeManager<ResManager>},
    {.name = "GuideManager", .operation = None, .makeManager = MakeManager<story::GuideManager>},
    {.name = "ZeltAirManagerForSimulator",
     .operation = None,
     .makeManager = MakeManager<ZeltAirManagerForSimulator>,
     .isKept = true},
    {.name = "EventManager", .operation = None, .makeManager = MakeManager<EventManager>},
    {.name = "PlotManager", .operation = None, .makeManager = MakeManager<story::PlotManager>},
    {.name = "GuildanceManager", .operation = Clear, .makeManager = MakeManager<story::GuildanceManager>},
    {.name = "MouseManager", .operation = Clear, .makeManager = MakeManager<battle::MouseManager>},
    {.name = "EffectManager", .operation = Clear, .makeManager = MakeManager<battle::EffectManager>},
    {.name = "LanguageManager", .operation = None, .makeManager = MakeManager<ui::LanguageManager>},
    {.name = "TranslateManager", .operation = None, .makeManager = MakeManager<ui::TranslateManager>, .isKept = true},
    {.name = "LoadingManager", .operation = Clear, .makeManager = MakeManager<ui::LoadingManager>},
    {.name = "SoundFactory",
     .operation = None,
     .table = &tables::SoundFactory,
     .makeFactory = MakeFactory<ui::SoundFactory>},
    {.name = "ListFactory", .operation = Clear, .table = &tables::ListFactory},
    {.name = "BuffFactory",
     .operation = Clear,
     .table = &tables::BuffFactory,
     .makeFactory = MakeFactory<battle::BuffFactory>},
    {.name = "UnitFactory",
     .operation = Clear,
     .table = &tables::UnitFactory,
     .makeFactory = MakeFactory<battle::UnitFactory>},
    {.name = "UnitViewFactory", .operation = Clear, .table = &tables::UnitViewFactory},
    {.name = "LevelFactory",
     .operation = Clear,
     .table = &tables::LevelFactory,
     .makeFactory = MakeFactory<battle::LevelFactory>},
    {.name = "EnemyWaveFactory", .operation = Clear, .table = &tables::EnemyWaveFactory},
    {.name = "LevelRoleFactory",
     .operation = Clear,
     .table = &tables::LevelRoleFactory,
     .makeFactory = MakeFactory<battle::LevelRoleFactory>},
    {.name = "LevelChainFactory", .operation = Clear, .table = &tables::LevelChainFactory},
    {.name = "UnitActionFactory",
     .operation = Clear,
     .table = &tables::UnitActionFactory,
     .makeFactory = MakeFactory<battle::UnitActionFactory>},
    {.name = "UnitStateFactory",
     .operation = Clear,
     .table = &tables::UnitStateFactory,
     .makeFactory = MakeFactory<battle::UnitStateFactory>},
    {.name = "BuffTypeFactory", .operation = Clear, .table = &tables::BuffTypeFactory},
    {.name = "FrameEventFactory", .operation = Clear, .table = &tables::FrameEventFactory},
    {.name = "BackgroundFactory", .operation = Clear, .table = &tables::BackgroundFactory},
    {.name = "ControllerFactory",
     .operation = Clear,
     .table = &tables::ControllerFactory,
     .makeFactory = MakeFactory<battle::ControllerFactory>},
    {.name = "CardFactory",
     .operation = Clear,
     .table = &tables::CardFactory,
     .makeFactory = MakeFactory<battle::CardFactory>},
    {.name = "LeaderCardConditionFactory", .operation = Clear, .table = &tables::LeaderCardConditionFactory},
    {.name = "ConfigFactory", .operation = None, .table = &tables::ConfigFactory},
    {.name = "TranslateFactory", .operation = None, .table = &tables::TranslateFactory},
    {.name = "EffectFactory",
     .operation = Clear,
     .table = &tables::EffectFactory,
     .makeFactory = MakeFactory<battle::EffectFactory>},
    {.name = "BattleTextFactory",
     .operation = Clear,
     .table = &tables::BattleTextFactory,
     .makeFactory = MakeFactory<battle::BattleTextFactory>},
    {.name = "BattleInfoFactory", .operation = Clear, .table = &tables::BattleInfoFactory},
    {.name = "BulletFactory", .operation = Clear, .table = &tables::BulletFactory},
    {.name = "BulletViewFactory",
     .operation = Clear,
     .table = &tables::BulletViewFactory,
     .makeFactory = MakeFactory<battle::BulletViewFactory>},
    {.name = "BulletControllerFactory", .operation = Clear, .table = &tables::BulletControllerFactory},
    {.name = "GrowthFactory",
     .operation = Clear,
     .table = &tables::GrowthFactory,
     .makeFactory = MakeFactory<battle::GrowthFactory>},
    {.name = "BreakthroughFactory", .operation = Clear, .table = &tables::BreakthroughFactory},
    {.name = "AwakeFactory", .operation = Clear, .table = &tables::AwakeFactory},
    {.name = "TalentFactory", .operation = Clear, .table = &tables::TalentFactory},
    {.name = "SkillFactory",
     .operation = Clear,
     .table = &tables::SkillFactory,
     .makeFactory = MakeFactory<SkillFactory>},
    {.name = "SkillListFactory", .operation = Clear, .table = &tables::SkillListFactory},
    {.name = "ItemFactory", .operation = Clear, .table = &tables::ItemFactory},
    {.name = "SourceMaterialFactory", .operation = Clear, .table = &tables::SourceMaterialFactory},
    {.name = "EquipmentFactory", .operation = Clear, .table = &tables::EquipmentFactory},
    {.name = "ManufacturerFactory", .operation = Clear, .table = &tables::ManufacturerFactory},
    {.name = "EquipmentSetFactory", .operation = Clear, .table = &tables::EquipmentSetFactory},
    {.name = "EquipmentTemplateFactory", .operation = Clear, .table = &tables::EquipmentTemplateFactory},
    {.name = "ItemViewFactory", .operation = Clear, .table = &tables::ItemViewFactory},
    {.name = "ChapterFactory", .operation = Clear, .table = &tables::ChapterFactory},
    {.name = "ProtocolFactory",
     .operation = None,
     .table = &tables::ProtocolFactory,
     .makeFactory = MakeFactory<online::ProtocolFactory>},
    {.name = "SnapshotFactory",
     .operation = Clear,
     .table = &tables::SnapshotFactory,
     .makeFactory = MakeFactory<battle::SnapshotFactory>},
    {.name = "TagFactory", .operation = Clear, .table = &tables::TagFactory},
    {.name = "GuildanceConditionFactory", .operation = Clear, .table = &tables::GuildanceConditionFactory},
    {.name = "GuildanceOrderFactory", .operation = Clear, .table = &tables::GuildanceOrderFactory},
    {.name = "GuildanceFactory", .operation = Clear, .table = &tables::GuildanceFactory},
    {.name = "PlotFactory",
     .operation = Clear,
     .table = &tables::PlotFactory,
     .makeFactory = MakeFactory<story::PlotFactory>},
    {.name = "ParagraphFactory", .operation = Clear, .table = &tables::ParagraphFactory},
    {.name = "NoticeFactory", .operation = Clear, .table = &tables::NoticeFactory},
    {.name = "SigninFactory", .operation = Clear, .table = &tables::SigninFactory},
    {.name = "CommodityFactory", .operation = Clear, .table = &tables::CommodityFactory},
    {.name = "StoreFactory", .operation = Clear, .table = &tables::StoreFactory},
    {.name = "GuideFactory", .operation = None, .table = &tables::GuideFactory},
    {.name = "WeatherFactory", .operation = Clear, .table = &tables::WeatherFactory},
    {.name = "HomeCharacterFactory", .operation = Clear, .table = &tables::HomeCharacterFactory},
    {.name = "HomeFurnitureFactory", .operation = Clear, .table = &tables::HomeFurnitureFactory},
    {.name = "HomeFurnitureSkinFactory", .operation = Clear, .table = &tables::HomeFurnitureSkinFactory},
    {.name = "HomeStationPlaceFactory", .operation = Clear, .table = &tables::HomeStationPlaceFactory},
    {.name = "HomeTemplateFactory", .operation = Clear, .table = &tables::HomeTemplateFactory},
    {.name = "HomeCoachFactory", .operation = Clear, .table = &tables::HomeCoachFactory},
    {.name = "HomeCoachSkinFactory", .operation = None, .table = &tables::HomeCoachSkinFactory},
    {.name = "HomeCreatureFactory", .operation = Clear, .table = &tables::HomeCreatureFactory},
    {.name = "HomeWeaponFactory", .operation = Clear, .table = &tables::HomeWeaponFactory},
    {.name = "HomeTrainFactory", .operation = Clear, .table = &tables::HomeTrainFactory},
    {.name = "HomeTrainSceneFactory", .operation = Clear, .table = &tables::HomeTrainSceneFactory},
    {.name = "HomeTrainSceneGroupFactory", .operation = Clear, .table = &tables::HomeTrainSceneGroupFactory},
    {.name = "MonopolyMapFactory", .operation = Clear, .table = &tables::MonopolyMapFactory},
    {.name = "MonopolyGridFactory", .operation = Clear, .table = &tables::MonopolyGridFactory},
    {.name = "JigsawFactory", .operation = Clear, .table = &tables::JigsawFactory},
    {.name = "MainManager", .operation = Clear, .makeManager = MakeManager<train::MainManager>},
    {.name = "HomeManager", .operation = Clear, .makeManager = MakeManager<home::HomeManager>},
    {.name = "HomeCharacterManager", .operation = Clear, .makeManager = MakeManager<home::HomeCharacterManager>},
    {.name = "HomeTimeManager", .operation = Clear, .makeManager = MakeManager<train::HomeTimeManager>},
    {.name = "PoolManager", .operation = Clear, .makeManager = MakeManager<PoolManager>},
    {.name = "HomeTrainManager", .operation = Clear, .makeManager = MakeManager<train::HomeTrainManager>},
    {.name = "HomeStationStoreManager", .operation = Clear, .makeManager = MakeManager<home::HomeStationStoreManager>},
    {.name = "MainSceneCharacterManager",
     .operation = Clear,
     .makeManager = MakeManager<home::MainSceneCharacterManager>},
    {.name = "TrainCameraManager", .operation = Clear, .makeManager = MakeManager<train::TrainCameraManager>},
    {.name = "HomeCoachFactoryManager", .operation = Clear, .makeManager = MakeManager<train::HomeCoachFactoryManager>},
    {.name = "HomeSceneManager", .operation = Clear, .makeManager = MakeManager<train::HomeSceneManager>},
    {.name = "HomeChatBubbleFactory", .operation = Clear, .table = &tables::HomeChatBubbleFactory},
    {.name = "HomeChatContentFactory", .operation = Clear, .table = &tables::HomeChatContentFactory},
    {.name = "TimelineWordFactory", .operation = Clear, .table = &tables::TimelineWordFactory},
    {.name = "AFKEventFactory", .operation = None, .table = &tables::AFKEventFactory},
    {.name = "HomeLineFactory", .operation = None, .table = &tables::HomeLineFactory},
    {.name = "TrainRoadMsgFactory", .operation = None, .table = &tables::TrainRoadMsgFactory},
    {.name = "MapEventFactory", .operation = Clear, .table = &tables::MapEventFactory},
    {.name = "MapSessionFactory", .operation = Clear, .table = &tables::MapSessionFactory},
    {.name = "LogicFactory", .operation = Clear, .table = &tables::LogicFactory},
    {.name = "MapNeedleFactory", .operation = Clear, .table = &tables::MapNeedleFactory},
    {.name = "CardAIFactory", .operation = Clear, .table = &tables::CardAIFactory},
    {.name = "CardAISensorFactory", .operation = Clear, .table = &tables::CardAISensorFactory},
    {.name = "CardAIConditionFactory", .operation = Clear, .table = &tables::CardAIConditionFactory},
    {.name = "CardAIActionFactory", .operation = Clear, .table = &tables::CardAIActionFactory},
    {.name = "CardAILogicFactory", .operation = Clear, .table = &tables::CardAILogicFactory},
    {.name = "VolleyballCharacterFactory", .operation = Clear, .table = &tables::VolleyballCharacterFactory},
    {.name = "HomeCreatureManager", .operation = Clear, .makeManager = MakeManager<home::HomeCreatureManager>},
    {.name = "TimelineManager", .operation = Clear, .makeManager = MakeManager<train::TimelineManager>},
    {.name = "TimeLineCameraManager", .operation = Clear, .makeManager = MakeManager<story::TimeLineCameraManager>},
    {.name = "LodAssetLoadManager", .operation = Clear, .makeManager = MakeManager<LodAssetLoadManager>},
    {.name = "TrainEnvirParamManager", .operation = Clear, .makeManager = MakeManager<train::TrainEnvirParamManager>},
    {.name = "TrainManager", .operation = None, .makeManager = MakeManager<train::TrainManager>},
    {.name = "MapSessionManager", .operation = Clear, .makeManager = MakeManager<story::MapSessionManager>},
    {.name = "DisplayManager", .operation = Clear, .makeManager = MakeManager<DisplayManager>},
    {.name = "TrainEffectManager", .operation = Clear, .makeManager = MakeManager<train::TrainEffectManager>},
    {.name = "MonopolyManager", .operation = None, .makeManager = MakeManager<MonopolyManager>},
    {.name = "NoticeManager", .operation = Clear, .makeManager = MakeManager<ui::NoticeManager>},
    {.name = "PlaygroundFactory", .operation = None, .table = &tables::PlaygroundFactory},
    {.name = "SorvennaMapFactory", .operation = Clear, .table = &tables::SorvennaMapFactory},
    {.name = "WasteLandEntityFactory", .operation = Clear, .table = &tables::WasteLandEntityFactory},
    {.name = "WasteLandEntityViewFactory", .operation = Clear, .table = &tables::WasteLandEntityViewFactory},
    {.name = "VorantineFactory", .operation = Clear, .table = &tables::VorantineFactory},
    {.name = "AttributeTagFactory", .operation = Clear, .table = &tables::AttributeTagFactory},
};

}  // namespace

void RegisterOnBus(std::string_view name, CBus::OperationType operation, engine::Behaviour& host) {
    const Entry* entry = std::ranges::find(entries, name, &Entry::name);
    if (entry == std::end(entries)) throw ArgumentException("the game has no manager or factory " + std::string(name));
    CBus& bus = CBus::Instance();
    if (entry->table != nullptr) {
        bus.RegFactory(name, entry->makeFactory(entry->table), operation);
    } else if (name == "CoroutineManager") {
        bus.RegManager(name, Make<CoroutineManager>(host), operation);
    } else if (!entry->isKept || bus.GetManager(name, true) == nullptr) {
        bus.RegManager(name, entry->makeManager(), operation);
    }
}

void Entrance::Reg() {
    CBus& bus = CBus::Instance();
    bus.session = std::make_unique<GameSession>();
    // Routines run on the behaviour that survives scene changes, so that they do too.
    Entrance* host = bus.mainGO ? bus.mainGO->GetComponent<Entrance>() : this;
    for (const Entry& entry : entries) RegisterOnBus(entry.name, entry.operation, *host);
}

}  // namespace rail
