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
#include "tests/battle/battle_tables.h"

namespace rail::engine {
class HeadlessApp;
}

namespace rail::battle {

class BattleResult;
class VerificationServerMain;

// A real battle without views, from rows that the test writes (see battle_tables.h), with the sample game's formulas:
//
//     BattleFixture battle;
//     const int knight = battle.Hero("atk_SN=100 controllerId={0}", battle.AttacksWith(battle.Damage()));
//     battle.StartFight({knight}, {battle.Enemy("hp_SN=250")});
//     EXPECT_TRUE(battle.RunToEnd().isWin);
//
// Each helper that returns an id takes further columns, which replace its own. `Peers()` reaches the managers.
class BattleFixture : public BattleTables {
public:
    using Ids = std::vector<std::int32_t>;

    BattleFixture();
    ~BattleFixture();

    // Characters with 1000 hit points, 10 attack and a hit rectangle of 1 by 2 metres. They stand, walk 0.1 metres a
    // frame and die in 10 frames, but attack only with a `controllerId` from `AttacksWith`.
    template <class... A>
    std::int32_t Hero(std::string_view columns = "", const A&... arguments) {
        return Figure("玩家角色", "CardController", Format(columns, arguments...));
    }
    template <class... A>
    std::int32_t Enemy(std::string_view columns = "", const A&... arguments) {
        return Figure("敌方角色", "AIController", Format(columns, arguments...));
    }
    // The same for any kind of unit, a "Summon" say.
    std::int32_t Figure(std::string_view kind, std::string_view controllerKind, const std::string& columns);

    std::int32_t Damage(const std::string& columns = "");  // a buff: real damage of the attacker's attack
    // An action of 30 frames against enemies 2 metres away, with the frame event at frame 10 in a rectangle from 0 to
    // 3 metres in front.
    std::int32_t Action(std::int32_t frameEventId, const std::string& columns = "");
    std::int32_t Strike(std::int32_t buffId, const std::string& columns = "");  // such an action with an attack event
    // A controller, for heroes and enemies alike, whose normal attack is a strike with that buff.
    std::int32_t AttacksWith(std::int32_t buffId, const std::string& columns = "");
    // An active skill for a hero's `skillList`, with a free card that strikes with that buff. The columns are the
    // card's.
    std::int32_t CardSkill(std::int32_t buffId, const std::string& columns = "");

    std::int32_t Wave(const Ids& enemies, const std::string& columns = "");  // at x = 5, 7, 9 … from the centre
    std::int32_t Level(const Ids& waves, const std::string& columns = "", std::string_view kind = "Level");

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
    std::int32_t Cast(std::int32_t buffId, Unit& owner, IBuffSystem& target);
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
    std::int32_t Pose(std::string_view level, const std::string& stateColumns);
    void Launch();

    std::unique_ptr<engine::HeadlessApp> _app;
    std::unique_ptr<VerificationServerMain> _server;
    engine::LogSubscription _log;
    std::string _poses;  // the action columns of every figure
    std::int32_t _background = 0;
};

}  // namespace rail::battle
