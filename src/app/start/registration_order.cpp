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

// One row of the start-up table, describing either a manager or a factory. A set table pointer
// marks a factory row, which uses makeFactory and leaves manager and makeManager at their
// defaults. A manager row does the reverse. The makers are plain function pointers, so the whole
// table can be a compile-time constant and no manager or factory exists until RegisterOnBus calls
// one.
struct Entry {
    std::string_view manager = {};
    Enum_System::OperationType operation;  // applied at each scene change
    // Null in the row of CoroutineManager, whose constructor needs an argument that this signature
    // can't pass.
    std::unique_ptr<ManagerBase> (*makeManager)() = nullptr;
    const TableRows* table = nullptr;  // for factories
    // Gets the row's own table back as its argument, because a function pointer has no room for
    // captured data.
    std::unique_ptr<FactoryBase> (*makeFactory)(const TableRows* table) = nullptr;
    // Read for manager rows only. A factory is made anew on each registration.
    bool isKept = false;  // keep an instance that an earlier start-up step registered

    // The key by which RegisterOnBus finds a row. A factory takes its name from its table, so the
    // name isn't written a second time in the list below.
    std::string_view Name() const { return table == nullptr ? manager : table->factory; }
};

// Builds the row of a manager that needs no constructor arguments. T has to supply busName as a
// compile-time constant and derive from ManagerBase.
template <class T>
constexpr Entry Manager(Enum_System::OperationType operation) {
    // The explicit return type is needed. Without it the lambda would take its return type from
    // Make<T>(), and a lambda converts to a function pointer only if the return types match
    // exactly.
    return {.manager = T::busName, .operation = operation, .makeManager = []() -> std::unique_ptr<ManagerBase> {
                return Make<T>();
            }};
}

// For managers that may already be on the bus when the entry scene registers the rest.
// ui::TranslateManager is one: the user agreement looks for it on the bus before that point.
template <class T>
constexpr Entry ManagerUnlessKept(Enum_System::OperationType operation) {
    Entry entry = Manager<T>(operation);
    entry.isKept = true;
    return entry;
}

// Tables that need no class of their own use FactoryBase itself, which is why many rows below name
// just a table. The row stores the address of the table, so the table must have static storage,
// and a temporary can't be passed.
template <class T = FactoryBase>
constexpr Entry Factory(Enum_System::OperationType operation, const TableRows& table) {
    return {.operation = operation,
            .table = &table,
            .makeFactory = [](const TableRows* rows) -> std::unique_ptr<FactoryBase> { return Make<T>(rows); }};
}

// Fills in the character sheets before the manager is returned, and so before RegisterOnBus puts
// it on the bus. Nobody can get a DataManager from the bus that still lacks them. The sheets are
// created with the bus itself, at a time when only the rows above this one have been registered by
// Entrance::Reg.
std::unique_ptr<ManagerBase> MakeDataManager() {
    auto data = Make<DataManager>();
    data->characters = battle::CreateCharacterSheets(CBus::Instance());
    return data;
}

// Entrance::Reg goes through these rows from top to bottom, so moving a row changes what is
// already on the bus when a later one is made. Names must be unique across managers and factories:
// the lookup stops at the first match, so a second row with the same name would never be used, and
// Reg would register the first one twice. The operation in a row is the one Reg passes on. For
// example, ui::UIManager is registered with Clear and LuaManager with None.
constexpr Entry entries[] = {
    Manager<battle::ParticleManager>(Clear),
    Manager<LuaManager>(None),
    {.manager = DataManager::busName, .operation = None, .makeManager = MakeDataManager},
    Manager<ui::VideoManager>(Clear),
    Manager<ui::SoundManager>(None),
    Manager<ui::UIManager>(Clear),
    Manager<battle::LockStepManager>(Clear),
    Manager<online::ServerConnectManager>(None),
    Manager<logic::LogicManager>(Clear),
    {.manager = CoroutineManager::busName, .operation = None},  // needs a host
    Manager<battle::ReplayManager>(None),
    Manager<ResManager>(None),
    Manager<story::GuideManager>(None),
    ManagerUnlessKept<ZeltAirManagerForSimulator>(None),
    Manager<EventManager>(None),
    Manager<story::PlotManager>(None),
    Manager<story::GuildanceManager>(Clear),
    Manager<battle::MouseManager>(Clear),
    Manager<battle::EffectManager>(Clear),
    Manager<ui::LanguageManager>(None),
    ManagerUnlessKept<ui::TranslateManager>(None),
    Manager<ui::LoadingManager>(Clear),
    Factory<ui::SoundFactory>(None, tables::SoundFactory),
    Factory(Clear, tables::ListFactory),
    Factory<battle::BuffFactory>(Clear, tables::BuffFactory),
    Factory<battle::UnitFactory>(Clear, tables::UnitFactory),
    Factory(Clear, tables::UnitViewFactory),
    Factory<battle::LevelFactory>(Clear, tables::LevelFactory),
    Factory(Clear, tables::EnemyWaveFactory),
    Factory<battle::LevelRoleFactory>(Clear, tables::LevelRoleFactory),
    Factory(Clear, tables::LevelChainFactory),
    Factory<battle::UnitActionFactory>(Clear, tables::UnitActionFactory),
    Factory<battle::UnitStateFactory>(Clear, tables::UnitStateFactory),
    Factory(Clear, tables::BuffTypeFactory),
    Factory(Clear, tables::FrameEventFactory),
    Factory(Clear, tables::BackgroundFactory),
    Factory<battle::ControllerFactory>(Clear, tables::ControllerFactory),
    Factory<battle::CardFactory>(Clear, tables::CardFactory),
    Factory(Clear, tables::LeaderCardConditionFactory),
    Factory(None, tables::ConfigFactory),
    Factory(None, tables::TranslateFactory),
    Factory<battle::EffectFactory>(Clear, tables::EffectFactory),
    Factory<battle::BattleTextFactory>(Clear, tables::BattleTextFactory),
    Factory(Clear, tables::BattleInfoFactory),
    Factory(Clear, tables::BulletFactory),
    Factory<battle::BulletViewFactory>(Clear, tables::BulletViewFactory),
    Factory(Clear, tables::BulletControllerFactory),
    Factory<battle::GrowthFactory>(Clear, tables::GrowthFactory),
    Factory(Clear, tables::BreakthroughFactory),
    Factory(Clear, tables::AwakeFactory),
    Factory(Clear, tables::TalentFactory),
    Factory<SkillFactory>(Clear, tables::SkillFactory),
    Factory(Clear, tables::SkillListFactory),
    Factory(Clear, tables::ItemFactory),
    Factory(Clear, tables::SourceMaterialFactory),
    Factory(Clear, tables::EquipmentFactory),
    Factory(Clear, tables::ManufacturerFactory),
    Factory(Clear, tables::EquipmentSetFactory),
    Factory(Clear, tables::EquipmentTemplateFactory),
    Factory(Clear, tables::ItemViewFactory),
    Factory(Clear, tables::ChapterFactory),
    Factory<online::ProtocolFactory>(None, tables::ProtocolFactory),
    Factory<battle::SnapshotFactory>(Clear, tables::SnapshotFactory),
    Factory(Clear, tables::TagFactory),
    Factory(Clear, tables::GuildanceConditionFactory),
    Factory(Clear, tables::GuildanceOrderFactory),
    Factory(Clear, tables::GuildanceFactory),
    Factory<story::PlotFactory>(Clear, tables::PlotFactory),
    Factory(Clear, tables::ParagraphFactory),
    Factory(Clear, tables::NoticeFactory),
    Factory(Clear, tables::SigninFactory),
    Factory(Clear, tables::CommodityFactory),
    Factory(Clear, tables::StoreFactory),
    Factory(None, tables::GuideFactory),
    Factory(Clear, tables::WeatherFactory),
    Factory(Clear, tables::HomeCharacterFactory),
    Factory(Clear, tables::HomeFurnitureFactory),
    Factory(Clear, tables::HomeFurnitureSkinFactory),
    Factory(Clear, tables::HomeStationPlaceFactory),
    Factory(Clear, tables::HomeTemplateFactory),
    Factory(Clear, tables::HomeCoachFactory),
    Factory(None, tables::HomeCoachSkinFactory),
    Factory(Clear, tables::HomeCreatureFactory),
    Factory(Clear, tables::HomeWeaponFactory),
    Factory(Clear, tables::HomeTrainFactory),
    Factory(Clear, tables::HomeTrainSceneFactory),
    Factory(Clear, tables::HomeTrainSceneGroupFactory),
    Factory(Clear, tables::MonopolyMapFactory),
    Factory(Clear, tables::MonopolyGridFactory),
    Factory(Clear, tables::JigsawFactory),
    Manager<train::MainManager>(Clear),
    Manager<home::HomeManager>(Clear),
    Manager<home::HomeCharacterManager>(Clear),
    Manager<train::HomeTimeManager>(Clear),
    Manager<PoolManager>(Clear),
    Manager<train::HomeTrainManager>(Clear),
    Manager<home::HomeStationStoreManager>(Clear),
    Manager<home::MainSceneCharacterManager>(Clear),
    Manager<train::TrainCameraManager>(Clear),
    Manager<train::HomeCoachFactoryManager>(Clear),
    Manager<train::HomeSceneManager>(Clear),
    Factory(Clear, tables::HomeChatBubbleFactory),
    Factory(Clear, tables::HomeChatContentFactory),
    Factory(Clear, tables::TimelineWordFactory),
    Factory(None, tables::AFKEventFactory),
    Factory(None, tables::HomeLineFactory),
    Factory(None, tables::TrainRoadMsgFactory),
    Factory(Clear, tables::MapEventFactory),
    Factory(Clear, tables::MapSessionFactory),
    Factory(Clear, tables::LogicFactory),
    Factory(Clear, tables::MapNeedleFactory),
    Factory(Clear, tables::CardAIFactory),
    Factory(Clear, tables::CardAISensorFactory),
    Factory(Clear, tables::CardAIConditionFactory),
    Factory(Clear, tables::CardAIActionFactory),
    Factory(Clear, tables::CardAILogicFactory),
    Factory(Clear, tables::VolleyballCharacterFactory),
    Manager<home::HomeCreatureManager>(Clear),
    Manager<train::TimelineManager>(Clear),
    Manager<story::TimeLineCameraManager>(Clear),
    Manager<LodAssetLoadManager>(Clear),
    Manager<train::TrainEnvirParamManager>(Clear),
    Manager<train::TrainManager>(None),
    Manager<story::MapSessionManager>(Clear),
    Manager<DisplayManager>(Clear),
    Manager<train::TrainEffectManager>(Clear),
    Manager<MonopolyManager>(None),
    Manager<ui::NoticeManager>(Clear),
    Factory(None, tables::PlaygroundFactory),
    Factory(Clear, tables::SorvennaMapFactory),
    Factory(Clear, tables::WasteLandEntityFactory),
    Factory(Clear, tables::WasteLandEntityViewFactory),
    Factory(Clear, tables::VorantineFactory),
    Factory(Clear, tables::AttributeTagFactory),
};

}  // namespace

// Finds the row by name, then registers what its maker returns. The operation comes from the
// caller and the one in the row isn't read here, so a caller that registers a single manager
// decides for itself what happens to it at a scene change. For the name in tables::BuffFactory,
// the row has a table, so a battle::BuffFactory is made from that table and goes to RegFactory.
void RegisterOnBus(std::string_view name, CBus::OperationType operation, engine::Behaviour& host) {
    // Name() is the projection, so each row is compared by its manager name or its table's factory
    // name.
    const Entry* entry = std::ranges::find(entries, name, &Entry::Name);
    // An unknown name throws before the bus is touched, so a misspelt name can't leave anything
    // half registered.
    if (entry == std::end(entries)) throw ArgumentException("the game has no manager or factory " + std::string(name));
    CBus& bus = CBus::Instance();
    // This test has to come first, because factory rows have no makeManager to call.
    if (entry->table != nullptr) {
        bus.RegFactory(name, entry->makeFactory(entry->table), operation);
    } else if (name == CoroutineManager::busName) {
        // Has to be handled before the general case, which would call the null makeManager of this
        // row. It is also the only use of the host.
        bus.RegManager(name, Make<CoroutineManager>(host), operation);
    } else if (!entry->isKept || bus.FindManager(name) == nullptr) {
        // A kept manager that is already registered is left entirely alone: no second instance is
        // made, and the operation passed in has no effect on it. With ui::TranslateManager already
        // on the bus, the call does nothing. Rows without the flag get a new instance whether or
        // not one is registered.
        bus.RegManager(name, entry->makeManager(), operation);
    }
}

// Registers everything the game starts with. The session goes on the bus before the first manager
// is made, and assigning it destroys an earlier one.
void Entrance::Reg() {
    CBus& bus = CBus::Instance();
    bus.session = std::make_unique<GameSession>();
    // Routines run on the behaviour that survives scene changes, so that they do too.
    Entrance* host = bus.mainGO ? bus.mainGO->GetComponent<Entrance>() : this;
    // Goes through the same lookup by name as a single registration, so the special cases are
    // handled in one place. An exception from one maker ends the loop and leaves the later rows
    // unregistered.
    for (const Entry& entry : entries) RegisterOnBus(entry.Name(), entry.operation, *host);
}

}  // namespace rail
