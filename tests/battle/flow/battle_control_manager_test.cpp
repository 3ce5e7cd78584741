/*
 * Runs battles through the control manager and pins down its order of states, the steps that
 * advance the battle frame, who wins, and what Lua scripts can reach. Each test builds a level and
 * units from column strings, starts them, and steps until a state, a count or the end. Step counts
 * are compared exactly, so a state that begins or ends one step off makes a test fail.
 */
#include <gmock/gmock.h>

#include "battle/events.h"
#include "battle/flow/battle_data.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "engine/platform/player_prefs.h"
#include "tests/battle/spy_views.h"

namespace rail::battle {
namespace {

class BattleControl : public testing::Test, public BattleFixture {
protected:
    using State = BattleControlManager::State;

    // "1" for each step that advanced the battle frame, "0" for the others.
    std::string LogicalSteps(int count) {
        std::string steps;
        for (int i = 0; i < count; ++i) {
            const std::int32_t before = control().GetBattleFrame();
            Step();
            // Appends the difference itself, so a step that advanced two frames would show as "2"
            // and fail the comparison.
            steps += Format("{0}", control().GetBattleFrame() - before);
        }
        return steps;
    }
};

TEST_F(BattleControl, RunsAWholeBattleThroughItsStates) {
    const SpyViews views(*this);
    Config("victoryDelay=7");
    const std::int32_t enemy = Enemy("hp_SN=250");
    Start(Level({Wave({enemy}, "delayFrame=4"), Wave({enemy})}, "levelFOV=40"),
          {Hero("atk_SN=100 controllerId={0}", AttacksWith(Damage()))});

    std::string states;
    std::map<State, int> steps;
    std::optional<State> last;
    RunUntil([&] {
        // exchange stores the current state and returns the previous one, so a name is added only
        // on a change. The first call compares with an empty optional and therefore adds one too.
        if (std::exchange(last, control().currentState) != control().currentState) states += Format("{0} ", *last);
        // The negated flag adds 0 once the game is over, which keeps that step out of the counts.
        steps[*last] += !Peers().levels->IsGameOver();
        return Peers().levels->IsGameOver();
    });
    // The second wave has no delayFrame, so StartFightDelay appears only once. LineUp may be
    // present or absent before each Move.
    EXPECT_THAT(states, testing::MatchesRegex("(LineUp )?Move StartGuildance StartFightDelay Fight "
                                              "(LineUp )?Move StartGuildance Fight Victory "));
    // Both states last one step more than configured: delayFrame=4 gives 5 and victoryDelay=7
    // gives 8.
    EXPECT_EQ(steps[State::StartFightDelay], 5);
    EXPECT_EQ(steps[State::Victory], 8);
    EXPECT_EQ(views.screen,
              "UI/Battle/TestLevel{\"isHide\":true}\nBattleUI_IN\nBattleUI_IN\nBattleUI_OUT\nwon: True\n");
    EXPECT_THAT(views.camera, testing::StartsWith("x -22.08 in 0 s\nx 0 in 2.6 s\n40 degrees\nx 34 in 6 s\nx "));
    EXPECT_EQ(LogicalSteps(3), "000");
    EXPECT_EQ(errors, "");
}

// Once Victory is reached, neither a fallen hero, a new enemy nor, in the second round, an expired
// time limit may turn the win into a loss.
TEST_F(BattleControl, AWonBattleStaysWonWhoeverFallsBeforeItsEnd) {
    Config("victoryDelay=40");
    for (const bool isTimeUp : {false, true}) {
        const std::int32_t level = Level({Wave({Enemy("hp_SN=1")})}, "timeLimit=99999");
        Start(level, {Hero("atk_SN=100 controllerId={0}", AttacksWith(Damage()))});
        RunTo(State::Victory);
        // The new limit lies 20 frames ahead and so runs out within the 40 frames of victoryDelay.
        if (isTimeUp) Set(level, "timeLimit={0}", control().GetBattleFrame() + 20);
        Kill(Ally());
        Spawn(Enemy(), 2, 9);
        EXPECT_TRUE(RunToEnd().isWin) << isTimeUp;
    }
}

TEST_F(BattleControl, BulletTimeMakesEverySixthStepLogicalAndEndsOnOne) {
    StartFight({Hero()}, {Enemy()});
    control().CardMouseDown();
    // Counted from the first press, steps 1, 2 and 8 are logical. The following ones are 14 and
    // 20, six apart each time, across the second press.
    EXPECT_EQ(LogicalSteps(10), "1100000100");
    control().CardMouseDown();  // pressing another card doesn't restart the count
    EXPECT_EQ(LogicalSteps(5), "00010");
    // Switching off waits for the next logical step: 16 to 19 still stand, 20 advances the frame,
    // and from then on each step does.
    control().SetBulletTimeActive(false);
    EXPECT_EQ(LogicalSteps(7), "0000111");
    EXPECT_FALSE(control().isBulletTime());
}

TEST_F(BattleControl, RefusesBulletTimeOutsideFightsWithTheCardAIAndWhereTheLevelForbidsIt) {
    const std::int32_t level = Level({Wave({Enemy()})});
    Start(level, {Hero()});
    // The battle has only just started and has not reached Fight.
    control().CardMouseDown();
    EXPECT_FALSE(control().isBulletTime());

    RunTo(State::Fight);
    // The card AI setting is saved under the player's id, so GetPid must exist before
    // SetCardAIActive is called. The id 42 gives the key 42CardAIOn.
    RunLua("PlayerData = {GetPid = function() return '42' end}");
    control().SetCardAIActive(true);
    control().CardMouseDown();
    EXPECT_FALSE(control().isBulletTime());
    EXPECT_EQ(engine::PlayerPrefs::Get().GetInt("42CardAIOn"), 1);

    Start(Level({Wave({Enemy()})}, "isForbidStopTimeLua=true"), {Hero()});
    control().SetBulletTimeActive(true);
    EXPECT_FALSE(control().isBulletTime());
}

TEST_F(BattleControl, StandsStillWhilePaused) {
    StartFight({Hero()}, {Enemy()});
    control().AddEffectDuration(7, 3);
    // Key 7 still has 3 left, so this 50 is not taken: after one step 2 remain, not 49.
    control().AddEffectDuration(7, 50);
    Step();
    control().Pause(true);
    EXPECT_EQ(LogicalSteps(3), "000");
    EXPECT_EQ(control().GetEffectDuration(7), 2);
    control().Pause(false);
    EXPECT_EQ(LogicalSteps(2), "11");
    // The two logical steps after the pause used up the remaining 2, so a new duration is accepted
    // again.
    control().AddEffectDuration(7, 50);
    EXPECT_EQ(control().GetEffectDuration(7), 50);
}

TEST_F(BattleControl, AnotherPlayersLevelIsLostAfterHalfAnHourEvenWhilePaused) {
    // The part of levelKey before the colon is matched with uid: 7:3 is the player's own level,
    // 8:3 someone else's. The confirm callback is kept in giveUp, so the test decides when the
    // prompt is answered.
    RunLua(R"(PlayerData = {BattleInfo = {levelKey = "7:3"}, ServerData = {user_info = {uid = 7}}}
              prompts = 0
              CommonTips = {OnPromptConfirmOnly = function(_, _, confirm) prompts = prompts + 1; giveUp = confirm end})");
    StartFight({Hero()}, {Enemy()});
    EXPECT_FALSE(control().isOnlineLevel);

    RunLua("PlayerData.BattleInfo.levelKey = '8:3'");
    StartFight({Hero()}, {Enemy()});
    ASSERT_TRUE(control().isOnlineLevel);
    control().Pause(true);
    // Moving the stored time back by 1800 seconds lets half an hour pass without waiting.
    control().nowTimeStamp -= 1800;
    Step(3);
    control().Pause(false);
    EXPECT_FALSE(Peers().levels->IsGameOver());
    // Three steps passed, yet there is only one prompt. While it is open a script can't lift the
    // system pause: isSysPause still reads true after being set to false. Only the confirmation
    // ends the battle.
    RunLua("Game.OEF.Instance.isSysPause = false assert(Game.OEF.Instance.isSysPause and prompts == 1) giveUp()");
    EXPECT_FALSE(RunToEnd().isWin);
    EXPECT_FALSE(OEF::Instance().IsSysPause());
}

TEST_F(BattleControl, ScriptsReachTheTeamsByNumber) {
    const SpyViews views(*this);
    Config("costRestorePerFrame_SN=0.01");
    StartFight({Hero(), Hero("isUseCustomCostRestore=true costRestorePerFrame_SN=0.05")}, {Enemy()});
    // The 600 ten-thousandths are 0.06 per frame: the configured 0.01 plus the second hero's own
    // 0.05.
    EXPECT_EQ(team().property().GetValueSN(Attribute::CostRestore), 600);
    // Adding 25000 reads back as 20000, so the half point doesn't show. Numbers without a team,
    // such as 7, raise no error: the getters give nil or 0.
    RunLua(R"(
        local control = Game.CBus.Instance:GetManager("BattleControlManager")
        control:AddCost(25000)
        control:AddCost(50000, false, 2, false)
        control:AddCost(50000, false, 7, false)
        assert(control:GetCurAllCostSN(1) == 20000 and control:GetCurAllCostSN(2) == 50000)
        control:MaxCost(-1)
        assert(control.teamDataDic[99] == control:GetTeamData(99))
        assert(control:GetCurAllCostSN(1) == 120000)
        assert(control:GetTeamData(7) == nil and control:GetMaxCostSN(7) == 0 and control:GetRoleByIndex(0, 7) == nil)
        local action = Game.BattleOperationFactory.CardViewAction.SyncCardTag
        for team = 1, 2 do control:AddCardViewOperation(team, action, nil, team, -1, 0, -1, nil) end)");
    // The loop serves team 2 last, yet the last line is that of card 1, so team 2's operation
    // wrote nothing after it.
    EXPECT_THAT(views.screen, testing::EndsWith("card 1\n"));
}

TEST_F(BattleControl, CountsFoundCardsByTheBuffThatOfferedThem) {
    StartFight({Hero()}, {Enemy()});
    for (const int buffId : {10, 10, 20}) {
        // The id must be set before the call, since the card is counted under the buff that is
        // current at that moment.
        control().curFoundCardBuffId = buffId;
        control().AddFoundCardNum(5);
    }
    EXPECT_EQ(control().GetFoundCardNum(5, 10), 2);
    // Buff 30 never offered card 5, so the total over all buffs is returned, 2 + 1 = 3. The id 0
    // gives the same total.
    EXPECT_EQ(control().GetFoundCardNum(5, 30), 3);
    EXPECT_EQ(control().GetFoundCardNum(5, 0), 3);
    EXPECT_EQ(control().GetFoundCardNum(6, 10), 0);
}

TEST_F(BattleControl, AChainKeepsTheTenNewestPointsAndBreaksOldestFirst) {
    StartFight({Hero(), Hero()}, {Enemy("hp_SN=100000 hitAreaHalfWidth_SN=100")});
    for (int damage = 1; damage <= 12; ++damage) {
        // Each point deals its own number as damage, so the health lost tells which points broke.
        const std::int32_t buff = Damage(Format("source=FixedValue skillRateFactorSN={0}", damage));
        control().AddChainPoint(nullptr, 1, Strike(buff, "actionLevel=NormalSkill distance_SN=100"), Ally(damage == 3));
    }
    // Of the points 1 to 12 the ten newest, 3 to 12, are left. Only point 3 belongs to the second
    // hero, which leaves nine.
    control().RemoveChainByOwner(Ally(1));
    EXPECT_EQ(control().ChainPointCount(), 9u);

    control().BreakChain(2);
    Step(200);
    // The two oldest points are now 4 and 5. Breaking 99 afterwards simply takes the seven that
    // remain.
    EXPECT_EQ(Hp(Foe()), 100000 - 4 - 5);
    control().BreakChain(99);
    EXPECT_EQ(control().ChainPointCount(), 0u);
}

TEST_F(BattleControl, TheTestRecorderForwardsEventsUntilItsListenerIsRemovedOrTheBattleEnds) {
    StartFight({Hero()}, {Enemy()});
    // Starting a recording before InitLuaDelegate raises an error, hence the pcall. Cost use gets
    // two listeners, so the cost 3 is heard twice. Removing `second` under 35 has no effect
    // because it was registered under 36; after the removal under 36 the cost 4 is heard once.
    RunLua(R"(
        heard = ""
        UITestLevelDataController = {
            RecordDamage = function(damage, card, id) heard = heard .. damage .. "/" .. card .. "/" .. id .. " " end,
            RecordCardDamageOver = function(id) heard = heard .. id .. " " end,
            RecordCostUse = function(cost) heard = heard .. cost .. " " end,
        }
        recorder = Game.CBus.Instance:GetManager("BattleTestManager")
        assert(not pcall(recorder.StartRecordDamage, recorder))
        recorder:InitLuaDelegate()
        recorder:StartRecordDamage()
        recorder:StartRecordCardDamageOver()
        recorder:StartRecordCostUse()
        local second = recorder:StartRecordCostUse()
        recorder:RemoveEventListener(35, second)
        remove = function() recorder:RemoveEventListener(36, second) end)");
    EventManager& events = *Peers().events;
    events.Broadcast(Events::Record_Damage, 50, 106, "a");
    events.Broadcast(Events::Record_CardDamageOver, "b");
    events.Broadcast(Events::Record_CostUse, 3);
    RunLua("remove()");
    events.Broadcast(Events::Record_CostUse, 4);
    RunLua("assert(heard == '50/106/a b 3 3 4 ', heard)");
    End();
    // The script never removed its first cost listener, so only the end of the battle can have
    // dropped it.
    EXPECT_FALSE(events.HasListener(Enum_Event::Record_CostUse));
}

}  // namespace
}  // namespace rail::battle
