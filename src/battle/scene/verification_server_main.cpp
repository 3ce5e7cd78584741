/*
 * Replays recorded battles in fixed steps on a bus that the constructor fills itself. `Start`
 * clears what the last battle left, hands the text to the replay manager, registers the battle's
 * managers and lets `GameStart` build team 1 and the level. `Update` then advances the simulation
 * until the finish callback has set `_isGameOver`, clears the battle and calls the host back.
 * `GameStart` and its helper go through `Peers`, so they may run only after `RegBattle` has bound
 * it.
 */
#include "battle/scene/verification_server_main.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/buffs/buff_factory.h"
#include "battle/cards/card_factory.h"
#include "battle/characters/character_sheets.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level_manager.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/scene/battle_start.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/player.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit_manager.h"
#include "battle/view/silent_factory.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/record_rows.h"
#include "data/manager/data_manager.h"
#include "engine/lua/environment.h"
#include "framework/errors/utils_error_report.h"
#include "records/player_ca.h"
#include "records/tables.h"
#include "script/logic/logic_manager.h"

namespace rail::battle {

namespace {

// One instance per factory class, all with the same signature, so that the table below can hold
// them as plain function pointers.
template <class T>
std::unique_ptr<FactoryBase> NewHeadlessFactory(const TableRows* table) {
    return Make<T>(table);
}

// The defaults describe the common case, a plain `FactoryBase` with the operation `Clear`; a row
// names only what differs from that.
struct HeadlessFactoryRow {
    const TableRows* table;
    std::unique_ptr<FactoryBase> (*make)(const TableRows*) = NewHeadlessFactory<FactoryBase>;
    CBus::OperationType operation = CBus::OperationType::Clear;  // after each battle
};

// Every table that a battle reads.
constexpr HeadlessFactoryRow headlessFactories[] = {
    {.table = &tables::ConfigFactory, .operation = CBus::OperationType::None},
    {.table = &tables::ListFactory},
    {.table = &tables::BuffFactory, .make = NewHeadlessFactory<BuffFactory>},
    {.table = &tables::UnitFactory},
    {.table = &tables::UnitViewFactory, .make = NewHeadlessFactory<SilentFactory>},
    {.table = &tables::LevelFactory},
    {.table = &tables::EnemyWaveFactory},
    {.table = &tables::UnitActionFactory},
    {.table = &tables::UnitStateFactory},
    {.table = &tables::BuffTypeFactory},
    {.table = &tables::FrameEventFactory},
    {.table = &tables::BackgroundFactory, .make = NewHeadlessFactory<SilentFactory>},
    {.table = &tables::ControllerFactory},
    {.table = &tables::CardFactory, .make = NewHeadlessFactory<CardFactory>},
    {.table = &tables::LeaderCardConditionFactory},
    {.table = &tables::EffectFactory, .make = NewHeadlessFactory<SilentFactory>},
    {.table = &tables::BattleTextFactory, .make = NewHeadlessFactory<SilentFactory>},
    {.table = &tables::BattleInfoFactory, .make = NewHeadlessFactory<SilentFactory>},
    {.table = &tables::BulletFactory},
    {.table = &tables::BulletViewFactory, .make = NewHeadlessFactory<SilentFactory>},
    {.table = &tables::BulletControllerFactory},
    {.table = &tables::GrowthFactory},
    {.table = &tables::BreakthroughFactory},
    {.table = &tables::AwakeFactory},
    {.table = &tables::TalentFactory},
    {.table = &tables::SkillFactory, .make = NewHeadlessFactory<SkillFactory>},
    {.table = &tables::SkillListFactory},
    {.table = &tables::ItemFactory},
    {.table = &tables::SourceMaterialFactory},
    {.table = &tables::EquipmentFactory},
    {.table = &tables::EquipmentSetFactory},
    {.table = &tables::ChapterFactory},
    {.table = &tables::SnapshotFactory, .make = NewHeadlessFactory<SnapshotFactory>},
    {.table = &tables::TagFactory},
    {.table = &tables::WeatherFactory},
    {.table = &tables::CardAIFactory},
    {.table = &tables::CardAISensorFactory},
    {.table = &tables::CardAIConditionFactory},
    {.table = &tables::CardAIActionFactory},
    {.table = &tables::CardAILogicFactory},
    {.table = &tables::LogicFactory},
};

// The index sets the place in the line: the third character has index 2 and stands at z = -2, as a
// safe number.
void AddUnimprovedRole(const UnitInfo& info, std::int32_t index) {
    // Only the check matters here, not the record. It comes before `CreateUnit`, so a wrong id
    // leaves no unit behind, and the unguarded `*unit.AsPlayer()` below relies on it.
    Peers().unitFactory->GetCA<PlayerCA>(info.id);  // throws for any other id
    Unit& unit = Peers().units->CreateUnit(info.id, {.position = {.z_SN = SafeMath::IntToSafeNumber(-index)}});
    unit.property().SetSkillLv(info.skill1Lv, info.skill2Lv, info.skill3Lv);
    Player& role = *unit.AsPlayer();
    role.card1Num = role.card2Num = role.card3Num = -1;  // as many as its record says
    Peers().control->AddRole(role, 1);
}

}  // namespace

// The order counts: `InitParams` works on the managers that `Reg` has put on the bus, and
// `LoadConfig` fetches the data and Lua managers from it. `InitParams` runs again in `Start`, for
// the managers of each battle.
VerificationServerMain::VerificationServerMain() : _cbus(CBus::Instance()) {
    if (_cbus.ManagerCount() > 0) throw InvalidOperationException("Replays can't be verified beside a running game");
    Reg();
    _cbus.InitParams();
    _cbus.RegFactoryProperties();
    LoadConfig();
}

// `None` marks what has to outlast a battle, `Clear` what belongs to a single one. The replay
// manager must be `None`, because `Start` uses it right after clearing the bus and before
// `RegBattle`.
void VerificationServerMain::Reg() {
    using enum Enum_System::OperationType;
    _cbus.RegManager(Make<LuaManager>(), None);
    auto data = Make<DataManager>();
    // Set while `data` still owns the manager; after the move below the pointer is empty.
    data->characters = CreateCharacterSheets(_cbus);
    _cbus.RegManager(std::move(data), None);
    _cbus.RegManager(Make<ReplayManager>(), None);
    _cbus.RegManager(Make<EventManager>(), None);
    _cbus.RegManager(Make<LockStepManager>(), Clear);
    _cbus.RegManager(Make<logic::LogicManager>(), Clear);
    for (const HeadlessFactoryRow& row : headlessFactories) {
        _cbus.RegFactory(row.table->factory, row.make(row.table), row.operation);
    }
}

// The other tables are read when a battle first needs them, and then stay.
void VerificationServerMain::LoadConfig() {
    // The loader has to be in place before `Require`, which finds the script through it, and the
    // delegates are set up once the formulas are loaded.
    _cbus.Get<DataManager>().CreateDefaultConfig(false);
    _cbus.luaEnv().AddLoader(LuaManager::ReadScript);
    _cbus.luaEnv().Require("BattleFormula");
    _cbus.Get<LuaManager>().InitLuaDelegate();
}

ReplayManager& VerificationServerMain::replayManager() const { return _cbus.Get<ReplayManager>(); }

void VerificationServerMain::Start(std::string_view replayInfo, std::function<void()> callBack) {
    // Comes before every check, so even a call that throws for an empty string ends the run under
    // way.
    ClearBattle();
    UtilsErrorReport::ClearErrors();  // those of failed runs would pile up
    // Both are reset before anything below can throw. After a failed start, `Update` therefore
    // finds neither a finished game nor an old callback.
    _callBack = nullptr;
    _isGameOver = false;
    if (replayInfo.empty()) throw ArgumentException("The replay string is empty");
    // The callback only sets a flag, because it comes while the simulation is still in its step;
    // `Update` tears the battle down once that step has returned. The reference is tested in case
    // the server is gone by then.
    replayManager().SetReplay(replayInfo, [server = Ref(this)] {
        if (server) server->_isGameOver = true;
    });
    // A bad id can throw halfway through, with managers and some units already made. Clearing here
    // removes the partial battle before the host sees the exception.
    try {
        RegBattle(_cbus, BattleViews::None);
        _cbus.InitParams();
        GameStart();
    } catch (...) {
        ClearBattle();
        throw;
    }
    // Stored last, so that a start which throws never calls back.
    _callBack = std::move(callBack);
}

void VerificationServerMain::GameStart() {
    const Replay& record = replayManager().replay;
    if (record.unitInfoListTeam1.empty()) throw ArgumentException("replay string: team 1 has no characters");
    BattleControlManager& control = *Peers().control;
    // Seeded before any unit or level exists, so that whatever their creation draws is the same in
    // each run of this record.
    SafeMath::SetRandomSeed(record.randomSeed);
    control.currentPlayerTeamData = control.GetTeamData(1);
    std::int32_t index = 0;
    for (const UnitInfo& info : record.unitInfoListTeam1) {
        // `index` grows only when a character is added, so it is both count and position. With a
        // `teamRoleNum` of 5, a sixth record fails the test and is passed over.
        if (index < Peers().setting->teamRoleNum) AddUnimprovedRole(info, index++);
    }
    // Sorting and skill set-up wait until the whole team has been added, and the level is created
    // after them.
    control.SortRole();
    control.InitUnitSkill();
    Peers().levels->CreateLevel(record.levelId, false, -1);
    control.ChangeState(BattleControlManager::State::FightEnd);
}

// The flag is tested after the step, so the step that ends the battle also reports it.
// `_isGameOver` stays set until the next `Start`; the host stops calling once the callback has
// come.
void VerificationServerMain::Update() {
    OEF::Instance().FixedUpdate();
    if (!_isGameOver) return;
    // Has to precede the callback: clearing afterwards would destroy a battle that the callback
    // has just started.
    ClearBattle();
    // A copy, because the callback may start the next replay.
    if (const auto callBack = _callBack) callBack();
}

// Products are recycled while their factories and managers are still there, since the bus's
// `Clear` destroys the battle's managers. Dropping the pauses keeps one that was left set from
// holding up the next replay.
void VerificationServerMain::ClearBattle() {
    OEF::Instance().RecycleProducts();
    OEF::Instance().pauses.Clear();
    _cbus.Clear();
}

}  // namespace rail::battle
