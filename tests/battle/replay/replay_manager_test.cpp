/*
 * Tests the recording and playback of battles, from single ReplayManager calls up to whole fights.
 * The first tests fill the manager from Lua or C++ and compare the text of its record.
 * RecordedBattle then fights with random hits while a simulated player acts, serializes the
 * record, plays it back and expects the same outcome. Both runs share one fixture and global
 * settings such as processSpeed, so these have to be put back between them.
 */
#include <gmock/gmock.h>

#include <random>

#include "battle/flow/battle_data.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit_manager.h"
#include "core/settings/game_setting.h"
#include "tests/battle/battle_fixture.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

TEST(ReplayManager, TakesTheScriptsLongArgumentLists) {
    BattleFixture battle;
    // The numbers run from 1 to 54 so that a misplaced argument shows by its value. Nine fields of
    // the unit and 14 of the first equipment come before the second equipment, whose id is 24 and
    // level 25; its third sub-stat therefore has id 30.
    battle.RunLua(R"(
        replays = Game.CBus.Instance:GetManager("ReplayManager")
        replays:InitBattle(20100001, 7, 45, true, true, 1, 10, 3, -1, 30, 2, {501, 502}, 2500, 4, nil, 0, 0, 2, "1,2", "3:4")
        local numbers = {}
        for i = 1, 54 do numbers[i] = i end
        for team = 1, 3 do
            numbers[55], numbers[56], numbers[57] = team, "skill", 9
            replays:AddRole(table.unpack(numbers))
        end
        replays:SetExtraCards("5,6")
        replays.replay.playerUid = "me"
        assert(replays.replay.unitInfoListTeam1[1].equipments[2].subStats[3].id == 30)
        assert(replays.enemyLevel == 30)
        assert(replays.weatherList[2] == 502 and replays.secondWeatherList == nil)
        replays.secondWeatherList = {503}
        assert(replays.secondWeatherList[1] == 503)
        replays.secondWeatherList = nil)");
    const ReplayManager& replays = battle.replays();
    std::string role;
    for (int i = 1; i <= 54; ++i) role += Format("{0}#", i);
    // Teams 1 and 2 have one role each; the role for team 3 and the trailing argument 9 leave no
    // trace in the text.
    EXPECT_EQ(replays.replay.PlainText(),
              Format("#me###0#7#20100001#True#45#1#{0}skill#1#{0}skill#5,6#1,2#30#3:4#False#0", role));
    // These settings aren't part of the text and have to be checked on the manager.
    EXPECT_EQ(
        std::tie(replays.enemyLevelMin, replays.difficulty, replays.bgId, replays.weatherRateSN, replays.weatherCount),
        std::tuple(10, 3, -1, 2500, 2));
    EXPECT_EQ(replays.weatherList, std::vector({501, 502}));
    EXPECT_EQ(replays.secondWeatherList, std::nullopt);

    // Calls that don't fit must come out of RunLua as exceptions: three arguments are too few, and
    // a table is no random seed.
    EXPECT_THAT(Thrown([&] { battle.RunLua("replays:AddRole(1, 2, 3)"); }), HasSubstr("AddRole needs 55 arguments"));
    EXPECT_THAT(Thrown([&] { battle.RunLua("replays:InitBattle(1, {})"); }), HasSubstr("randomSeed"));
    EXPECT_THAT(Thrown([&] { battle.RunLua("replays:BattleFinish(1, true, false)"); }), HasSubstr("no battle"));
}

TEST(ReplayManager, ForgetsWhoAwaitedAPlaybackThatWasLeft) {
    BattleFixture battle;
    int answers = 0;
    battle.replays().SetReplay("", [&] { ++answers; });
    // Starting a live battle drops the callback, or the end of this battle would answer whoever
    // waited for the playback.
    battle.replays().InitBattle({});
    battle.replays().AfterReplayOver();
    EXPECT_EQ(answers, 0);
}

TEST(ReplayManager, LogsLiveOperationsAndHandsThemOutByFrame) {
    BattleFixture battle;
    ReplayManager& replays = battle.replays();
    replays.InitBattle({});
    replays.AddOperationLogUseCard(5, 2, 100, 200, "id", 2);
    replays.AddOperationLogRefreshCards(5, 1);
    replays.AddOperationLogGetTeamCard(9, 3, 1);
    const std::string text = replays.replay.PlainText();
    // Three operations, in the order of the calls even within frame 5. Each has a frame and six
    // fields per team, with -1 for no card. The last argument picks the team, so the used card
    // stands in the second half and the other two in the first.
    EXPECT_THAT(text, testing::EndsWith("#3#5#False#-1#-1#0#0##False#-1#2#100#200#id"
                                        "#5#True#-1#-1#0#0##False#-1#-1#0#0#"
                                        "#9#False#3#-1#0#0##False#-1#-1#0#0#"));

    replays.InitReplay("", 2);
    EXPECT_THROW(replays.InitReplay("#", 2), FormatException);
    // The damaged string threw before the manager switched to playback.
    EXPECT_FALSE(replays.isReplay);

    replays.InitReplay(text, 2);
    // During a playback neither a logged operation nor a result may change the record that is
    // being played.
    replays.AddOperationLogRefreshCards(1, 1);
    replays.SetBattleResult(true);
    EXPECT_EQ(replays.replay.PlainText(), text);
    std::string handedOut;
    // `while` rather than `if`, because two operations share frame 5.
    for (int frame = 0; frame < 12; ++frame) {
        while (replays.IsCurrentFrameHasOperation(frame)) handedOut += Format("{0} ", replays.GetNextOL().frame);
    }
    EXPECT_EQ(handedOut, "5 5 9 ");
    EXPECT_THROW(replays.GetNextOL(), OutOfRangeException);
}

// Three waves against two heroes with critical hits and cards.
class RecordedBattle : public testing::Test {
protected:
    RecordedBattle() {
        battle.Config("startCost=4 costRestorePerFrame_SN=0.01 discardBtnCooldownFrame=100");
        const std::int32_t hit = battle.Row("BuffDamage", "type=Physic source=Atk");
        const std::int32_t card = battle.CardSkill(battle.Damage("skillRateFactorSN=3"), "cost_SN=2");
        // Critical hits at a chance of 0.3 make the fight depend on the random stream, so a
        // playback that draws differently gets other numbers.
        const std::string fighter = Format("crit_SN=0.3 critDMG_SN=0.5 controllerId={0}", battle.AttacksWith(hit));
        for (int i = 0; i < 2; ++i) heroes.push_back(battle.Hero("{0} atk_SN=40 skillList=[{1} num=4]", fighter, card));
        const std::int32_t enemy = battle.Enemy("{0} hp_SN=300", fighter);
        level = battle.Level({battle.Wave({enemy}), battle.Wave({enemy, enemy}, "delayFrame=5"), battle.Wave({enemy})});
    }
    // The setting is global, and an assertion that fails midway would otherwise leave a changed
    // speed to later tests.
    ~RecordedBattle() override { GameSetting::Instance().processSpeed = 1; }

    // All that the battle's course shows in.
    std::string Outcome() {
        std::string outcome = battle.RunToEnd().GetJson();
        // The stream's state gives away a single surplus or lacking draw even where hp and
        // positions happen to agree.
        outcome += Format("frame {0}, stream {1}", battle.control().GetBattleFrame(),
                          SRandom::GetRandSeed(SRandom::RandomType::battle));
        for (Unit* unit : Peers().units->GetUnitList(1))
            outcome += Format(", {0} at {1}", battle.Hp(*unit), unit->x_SN);
        return outcome;
    }

    BattleFixture battle;
    BattleFixture::Ids heroes;
    std::int32_t level = 0;
};

TEST_F(RecordedBattle, PlaysBackAlikeWheneverThePlayerActedOrHeldACard) {
    for (int seed = 1; seed <= 12; ++seed) {
        SCOPED_TRACE(seed);
        battle.setup.randomSeed = seed;
        battle.Start(level, heroes);
        // The discard dialog is replaced by one that confirms at once, as nobody is there to
        // click.
        battle.RunLua("CommonTips = {OpenDiscardTip = function(_, _, _, yes) yes() end}");
        // A generator of its own keeps the player's choices from drawing on the battle's stream,
        // which the playback couldn't repeat.
        std::mt19937 player(seed);
        battle.RunUntil(
            [&] {
                // These are the moments when a phase begins. std::exchange clears the flag, so the
                // start of a fight counts once.
                const bool isStateChanging =
                    battle.control().currentState == BattleControlManager::State::StartGuildance ||
                    std::exchange(battle.control().isFightJustStart, false);
                // The 0 forces a card at such a moment. Otherwise, out of 60 values, 0 and 1 play
                // a card, 2 discards, 55 ends the slow motion and 56 to 59 hold a card.
                const std::uint32_t choice = isStateChanging ? 0 : player() % 60;
                if (choice < 2)
                    battle.team().AddOperation(static_cast<int>(player() % 3), 10000, -30000, "", false, -1);
                if (choice == 2) battle.team().AddOperation(-1, 0, 0, "", true, -1);
                if (choice > 55) battle.control().CardMouseDown();
                if (choice == 55) battle.control().SetBulletTimeActive(false);
                return Peers().levels->IsGameOver();
            },
            100000);
        const std::string live = Outcome();
        // Guards against a run in which the player hardly acted and the comparison would prove
        // little.
        ASSERT_GT(battle.replays().replay.operationLogList.size(), 5u);
        EXPECT_TRUE(battle.replays().replay.isWin);
        // Taken after Outcome, which has run the battle to its end, so the record includes the
        // result.
        const std::string replayInfo = battle.replays().replay.Serialize();

        // Even seeds play back at normal speed and odd ones at 3, since the speed mustn't alter
        // the course.
        GameSetting::Instance().processSpeed = seed % 2 == 0 ? 1 : 3;
        battle.StartPlayback(replayInfo);
        battle.RunUntil([] { return Peers().levels->IsGameOver(); });
        GameSetting::Instance().processSpeed = 1;
        EXPECT_EQ(Outcome(), live);
    }
    EXPECT_EQ(battle.errors, "");
}

TEST_F(RecordedBattle, TheCardAIDoesNotPlayAgainInAPlayback) {
    // Stands in for the interface and reports that automatic play is available and switched on.
    battle.RunLua(
        "UIAutoBattle = {IsAutoBattleAvailable = function() return true end, IsAutoBattle = function() return true "
        "end}");
    battle.Start(level, heroes);
    EXPECT_TRUE(battle.control().isUseCardAI());

    battle.StartPlayback(battle.replays().replay.Serialize());
    // Even an explicit request is refused: the log already holds the AI's cards, and a second AI
    // would play on top of them.
    battle.control().SetCardAIActive(true);
    EXPECT_FALSE(battle.control().isUseCardAI());
    EXPECT_FALSE(battle.team().isUseCardAI);
}

}  // namespace
}  // namespace rail::battle
