/*
 * Runs a real battle inside a test: it sets up a headless application and a verification server,
 * feeds a setup or a replay to the server's replay manager, and then loads and starts the level.
 * Every kind of start first ends the battle before it and then goes through Launch. Time moves
 * only through Step, on which RunUntil and the other waiting methods are built. The managers live
 * in shared instances and not in the fixture, so the destructor has to take them down.
 */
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

BattleFixture::BattleFixture(Tables tables)
    : _app(std::make_unique<engine::HeadlessApp>()),
      _server(std::make_unique<VerificationServerMain>()),
      _log(engine::Log::Subscribe([this](const engine::LogLine& line) {
          if (line.level == engine::LogLevel::Info) return;
          (line.level == engine::LogLevel::Warning ? warnings : errors) += line.text + '\n';
      })) {
    if (tables == Tables::Empty) Reset();
}

BattleFixture::~BattleFixture() {
    End();
    CBus::Instance().IsClearing = false;  // or it wouldn't be destroyed
    CBus::Instance().Destroy();
}

void BattleFixture::Start(std::int32_t levelId, const Ids& heroes) {
    // The level id stays in `setup`, while its other fields are used as the test left them.
    setup.levelId = levelId;
    std::vector<UnitInfo> roles;
    for (const std::int32_t id : heroes) roles.push_back({.id = id});
    Start(setup, roles);
}

void BattleFixture::Start(const BattleSetup& battleSetup, const std::vector<UnitInfo>& heroes) {
    // Ending comes before InitBattle, so that clearing the old battle can't touch the new setup.
    // It is harmless when no battle has run yet.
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

// The order matters: the managers must be registered before `beforeLoading` can change them, and
// the current level exists only once LoadBattle has run.
void BattleFixture::Launch() {
    RegBattle(CBus::Instance(), BattleViews::None);
    CBus::Instance().InitParams();
    if (beforeLoading) beforeLoading();
    LoadBattle();
    Peers().levels->currentLevel->StartBattle();
}

void BattleFixture::End() {
    OEF::Instance().RecycleProducts();
    // The pause belongs to the shared frame loop, so a battle that ended while paused would
    // otherwise hold up the next one.
    OEF::Instance().SetSysPause(false);
    CBus::Instance().Clear();
}

void BattleFixture::Step(int count) {
    for (int i = 0; i < count; ++i) OEF::Instance().FixedUpdate();
}

int BattleFixture::RunUntil(const std::function<bool()>& isDone, int maxSteps) {
    // The condition is tested before the first step, so 0 means that it already held, and once
    // more after the last. With maxSteps = 3 it is tested four times, and the throw comes after
    // exactly three steps.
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
    // The result belongs to the team's battle data, so read it before the next start or End.
    return team(replays().playerTeamNO).battleData().result();
}

Unit& BattleFixture::Spawn(std::int32_t unitId, int side, double x) {
    // An x of 1.5 becomes 15000. The fixed z puts every spawned unit at the same depth, -3.
    const UnitSpawn spawn{.side = static_cast<Enum_Unit::Side>(side),
                          .position = {.x_SN = SafeMath::DoubleToSafeNumber(x), .z_SN = -30000}};
    return Peers().units->CreatePlayer({.id = unitId}, spawn, {}, false);
}

std::int32_t BattleFixture::Cast(std::int32_t buffId, Unit& owner, BuffCarrier& target) {
    // The buff works from a fresh snapshot of the owner's present values, which goes back to its
    // factory right after the use.
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(owner.property().snapshot());
    const std::int32_t branch = Peers().buffFactory->Apply(buffId, {.owner = &owner, .snapshot = &snapshot}, &target);
    snapshot.Recycle();
    return branch;
}

void BattleFixture::Kill(Unit& unit) { unit.Dead(); }

void BattleFixture::RunLua(std::string_view script) {
    CBus::Instance().luaEnv().DoString(script);
    CBus::Instance().Get<LuaManager>().InitLuaDelegate();
}

TeamData& BattleFixture::team(std::int32_t teamNO) { return *control().GetTeamData(teamNO); }
// Dead units leave the list, so indexes shift: after the first ally's death, Ally(0) is the former
// Ally(1).
Unit& BattleFixture::Ally(std::size_t index) { return *Peers().units->GetUnitList(1).at(index); }
Unit& BattleFixture::Foe(std::size_t index) { return *Peers().units->GetUnitList(2).at(index); }
// The division drops fractions, so a unit with less than one point left shows 0 though it may
// still be alive.
std::int64_t BattleFixture::Hp(Unit& unit) { return unit.property().GetValueSN(Attribute::CurrentHp) / 10000; }
ReplayManager& BattleFixture::replays() const { return _server->replayManager(); }

}  // namespace rail::battle
