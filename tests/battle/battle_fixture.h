#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/replay/replay_manager.h"
#include "battle/units/unit.h"
#include "engine/log/log.h"
#include "tests/battle/battle_rows.h"

namespace rail::engine {
class HeadlessApp;
}

namespace rail::battle {

class BattleResult;
class VerificationServerMain;

// A real battle without views, from rows that the test writes (see battle_rows.h), with the sample game's formulas:
//
//     BattleFixture battle;
//     const int knight = battle.Hero("atk_SN=100 controllerId={0}", battle.AttacksWith(battle.Damage()));
//     battle.StartFight({knight}, {battle.Enemy("hp_SN=250")});
//     EXPECT_TRUE(battle.RunToEnd().isWin);
//
// `Peers()` reaches the managers.
class BattleFixture : public BattleRows {
public:
    enum class Tables { Empty, OfTheSampleGame };

    BattleFixture() : BattleFixture(Tables::Empty) {}
    explicit BattleFixture(Tables tables);
    ~BattleFixture();

    // Each of these ends the battle before it, and starts a new one the way the battle scene does.
    void Start(std::int32_t levelId, const Ids& heroes);  // with `setup`
    void Start(const BattleSetup& battleSetup, const std::vector<UnitInfo>& heroes);
    void StartPlayback(std::string_view replayInfo);
    void StartFight(const Ids& heroes, const Ids& enemies);  // one wave, run until its fight begins
    void End();                                              // as a scene change does

    void Step(int count = 1);
    // These throw when it doesn't happen within `maxSteps`. The first returns the number of steps.
    int RunUntil(const std::function<bool()>& isDone, int maxSteps = 20000);
    void RunTo(BattleControlManager::State state);
    const BattleResult& RunToEnd();

    // Adds a unit to the running battle, at x in metres.
    Unit& Spawn(std::int32_t unitId, int side, double x);
    // Applies a buff as if `owner` had cast it on `target`, and returns the buff's branch code.
    std::int32_t Cast(std::int32_t buffId, Unit& owner, BuffCarrier& target);
    static void Kill(Unit& unit);
    void RunLua(std::string_view script);  // then binds the Lua delegates again

    static BattleControlManager& control() { return *Peers().control; }
    static TeamData& team(std::int32_t teamNO = 1);
    static Unit& Ally(std::size_t index = 0);  // among the living, in the order of creation
    static Unit& Foe(std::size_t index = 0);
    static std::int64_t Hp(Unit& unit);  // in whole points
    ReplayManager& replays() const;
    VerificationServerMain& server() const { return *_server; }

    BattleSetup setup{.randomSeed = 1};
    std::function<void()> beforeLoading;  // runs in each start, when the managers exist but no level or hero yet
    std::string warnings;                 // log lines
    std::string errors;

private:
    void Launch();

    std::unique_ptr<engine::HeadlessApp> _app;
    std::unique_ptr<VerificationServerMain> _server;
    engine::LogSubscription _log;
};

}  // namespace rail::battle
