#include "tests/battle/battle_fixture.h"

#include "battle/buffs/buff_factory.h"
#include "battle/flow/battle_data.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/scene/battle_start.h"
#include "battle/scene/verification_server_main.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit_manager.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/lua/lua_manager.h"
#include "engine/lua/environment.h"
#include "engine/testing/headless_app.h"

namespace rail::battle {

BattleFixture::BattleFixture()
    : _app(std::make_unique<engine::HeadlessApp>()),
      _server(std::make_unique<VerificationServerMain>()),
      _log(engine::Log::Subscribe([this](const engine::LogLine& line) {
          if (line.level == engine::LogLevel::Info) return;
          (line.level == engine::LogLevel::Warning ? warnings : errors) += line.text + '\n';
      })) {
    // Columns that the game's scripts add.
    FactoryBase& levels = *CBus::Instance().GetFactory("LevelFactory");
    levels.RegPropertyOutside("", "saleLevelType", "String", "");
    levels.RegPropertyOutside("", "isForbidStopTimeLua", "Bool", "");

    Reset();
    const std::int32_t stand = Pose("Stand", "isLoop=true");
    const std::int32_t move = Pose("Move", "isLoop=true speed_SN=0.1 speedY_SN=0.05");
    const std::int32_t hit = Pose("Hit", "");
    const std::int32_t stun = Pose("Hit", "isLoop=true");
    const std::int32_t dead = Pose("System", "");
    _poses = Format(
        "actionStandID={0} actionMoveID={1} actionAttackedID={2} actionAttackedBackID={2} actionKnockUpID={3} "
        "actionStunID={3} actionDeadID={4} actionVictoryID={0}",
        stand, move, hit, stun, dead);
    _background = Row("Background");
    Config("sysUnit={0} gravitySN=0.01 frictionSN=0.01", Figure("SysUnit", "CardController", ""));
}

BattleFixture::~BattleFixture() {
    End();
    CBus::Instance().IsClearing = false;  // or it wouldn't be destroyed
    CBus::Instance().Destroy();
}

std::int32_t BattleFixture::Pose(std::string_view level, const std::string& stateColumns) {
    const std::int32_t state = Row("UnitState", "actionLevel={0} totalFrame=10 {1}", level, stateColumns);
    return Row("UnitAction", "actionLevel={0} stateIdList=[{1}]", level, state);
}

std::int32_t BattleFixture::Figure(std::string_view kind, std::string_view controllerKind, const std::string& columns) {
    return Row(kind,
               "controllerId={0} {1} hitPointY_SN=1 hitAreaY_SN=1 hitAreaHalfWidth_SN=0.5 hitAreaHalfHeight_SN=1 {2}",
               Row(controllerKind), _poses, columns);
}

std::int32_t BattleFixture::Damage(const std::string& columns) {
    return Row("BuffDamage", "type=Real source=Atk {0}", columns);
}

std::int32_t BattleFixture::Action(std::int32_t frameEventId, const std::string& columns) {
    const std::int32_t state = Row("UnitState",
                                   "actionLevel=NormalAttack totalFrame=30 frameEventList=[{0} triggerFrame=10 "
                                   "x_SN=1.5 y_SN=1 wHalf_SN=1.5 hHalf_SN=1]",
                                   frameEventId);
    return Row("UnitAction", "targetType=Enemy stateIdList=[{0}] {1}", state, columns);
}

std::int32_t BattleFixture::Strike(std::int32_t buffId, const std::string& columns) {
    return Action(Row("FrameEventAttack", "buffId={0}", buffId), columns);
}

std::int32_t BattleFixture::AttacksWith(std::int32_t buffId, const std::string& columns) {
    return Row("CardController", "actionList=[{0}] {1}", Strike(buffId), columns);
}

std::int32_t BattleFixture::CardSkill(std::int32_t buffId, const std::string& columns) {
    const std::int32_t action = Strike(buffId, "actionLevel=NormalSkill isSkill=true radius_SN=1.5");
    return Row("SkillActive", "cardID={0} skillParamList=[skillRateA_SN=1]",
               Row("Card", "actionId={0} {1}", action, columns));
}

std::int32_t BattleFixture::Wave(const Ids& enemies, const std::string& columns) {
    std::string items;
    for (std::size_t i = 0; i < enemies.size(); ++i) items += Format("{0} x_SN={1} z_SN=-3;", enemies[i], 5 + 2 * i);
    return Row("EnemyWave", "enemyList=[{0}] {1}", items, columns);
}

std::int32_t BattleFixture::Level(const Ids& waves, const std::string& columns, std::string_view kind) {
    return Row(kind, "bgIdList=[{0}] enemyWaveList={1} {2}", _background, List(waves), columns);
}

void BattleFixture::Start(std::int32_t levelId, const Ids& heroes) {
    setup.levelId = levelId;
    std::vector<UnitInfo> roles;
    for (const std::int32_t id : heroes) roles.push_back({.id = id});
    Start(setup, roles);
}

void BattleFixture::Start(const BattleSetup& battleSetup, const std::vector<UnitInfo>& heroes) {
    End();
    replays().InitBattle(battleSetup);
    for (const UnitInfo& hero : heroes) replays().AddRole(hero, 1);
    Launch();
}

void BattleFixture::StartPlayback(std::string_view replayInfo) {
    End();
    replays().SetReplay(replayInfo, nullptr);
    Launch();
}

void BattleFixture::StartFight(const Ids& heroes, const Ids& enemies) {
    Start(Level({Wave(enemies)}), heroes);
    RunTo(BattleControlManager::State::Fight);
}

void BattleFixture::Launch() {
    RegBattle(CBus::Instance(), BattleViews::None);
    CBus::Instance().InitParams();
    if (beforeLoading) beforeLoading();
    LoadBattle();
    Peers().levels->currentLevel->StartBattle();
}

void BattleFixture::End() {
    OEF::Instance().RecycleProducts();
    OEF::Instance().isSysPause = false;
    CBus::Instance().Clear();
}

void BattleFixture::Step(int count) {
    for (int i = 0; i < count; ++i) OEF::Instance().FixedUpdate();
}

int BattleFixture::RunUntil(const std::function<bool()>& isDone, int maxSteps) {
    for (int steps = 0;; ++steps) {
        if (isDone()) return steps;
        if (steps == maxSteps) {
            throw InvalidOperationException(Format("Still waiting after {0} steps, in the state {1} of wave {2}\n{3}",
                                                   steps, control().currentState, Peers().levels->currentEnemyWave(),
                                                   errors));
        }
        Step();
    }
}

void BattleFixture::RunTo(BattleControlManager::State state) {
    RunUntil([state] { return control().currentState == state; });
}

const BattleResult& BattleFixture::RunToEnd() {
    RunUntil([] { return Peers().levels->IsGameOver(); });
    return team(replays().playerTeamNO).battleData().result();
}

Unit& BattleFixture::Spawn(std::int32_t unitId, int side, double x) {
    const UnitSpawn spawn{.side = static_cast<Enum_Unit::Side>(side),
                          .position = {.x_SN = SafeMath::DoubleToSafeNumber(x), .z_SN = -30000}};
    return Peers().units->CreatePlayer({.id = unitId}, spawn, {}, false);
}

std::int32_t BattleFixture::Cast(std::int32_t buffId, Unit& owner, IBuffSystem& target) {
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(*owner.property().snapshot());
    const std::int32_t branch = Peers().buffFactory->Apply(buffId, {.owner = &owner, .snapshot = &snapshot}, &target);
    snapshot.Recycle();
    return branch;
}

void BattleFixture::Kill(Unit& unit) { unit.Dead(); }

void BattleFixture::RunLua(std::string_view script) {
    CBus::Instance().luaEnv().DoString(script);
    CBus::Instance().Get<LuaManager>("LuaManager").InitLuaDelegate();
}

TeamData& BattleFixture::team(std::int32_t teamNO) { return *control().GetTeamData(teamNO); }
Unit& BattleFixture::Ally(std::size_t index) { return *Peers().units->GetUnitList(1).at(index); }
Unit& BattleFixture::Foe(std::size_t index) { return *Peers().units->GetUnitList(2).at(index); }
std::int64_t BattleFixture::Hp(Unit& unit) { return unit.property().GetValueSN(Attribute::CurrentHp) / 10000; }
ReplayManager& BattleFixture::replays() const { return _server->replayManager(); }

}  // namespace rail::battle
