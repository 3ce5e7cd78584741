/*
 * Plays whole battles to check how a level runs from start to result: time limits, fight areas,
 * the march between waves, guidance, weather, scripts and bad records. Most tests write a level,
 * start it and step the battle until a state or condition is reached, then compare units,
 * managers, the result or the replay. A level passes through guidance, Fight and Move for its
 * waves until it ends. WinFight carries a test over one fight, and March builds on it to stop a
 * battle between two waves.
 */
#include "battle/levels/level.h"

#include <gmock/gmock.h>

#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_factory.h"
#include "battle/control/ai_controller.h"
#include "battle/events.h"
#include "battle/flow/battle_data.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "battle/units/unit_manager.h"
#include "battle/view/observers.h"
#include "battle/weather/weather_manager.h"
#include "core/events/event_manager.h"
#include "records/level_guildance_fvo.h"
#include "records/unit_ca.h"
#include "tests/battle/spy_views.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

class Levels : public testing::Test, public BattleFixture {
protected:
    using State = BattleControlManager::State;

    // Wins the present fight by killing side 2, then steps until the level has reacted. The wave
    // number rises when another wave follows; after the last one it does not, so leaving Fight
    // counts too.
    void WinFight() {
        RunTo(State::Fight);
        const std::int32_t wave = Peers().levels->currentEnemyWave();
        // Goes over a copy of the list, so the loop holds even if a death changes the manager's
        // own.
        for (Unit* enemy : UnitList(Peers().units->GetUnitList(2))) Kill(*enemy);
        RunUntil([&] { return Peers().levels->currentEnemyWave() > wave || control().currentState != State::Fight; });
    }
};

TEST_F(Levels, TheTimeLimitEndsTheBattleOneFrameAfterIt) {
    struct Case {
        const char* kind;
        const char* columns;
        bool isWin;
    };
    // The limit of 600 is still played in full and the battle ends at frame 601. Running out of
    // time loses an ordinary level, unless isAlwaysWin is set, and wins a LevelTimeLimit.
    for (const Case& c :
         {Case{"Level", "", false}, {"Level", "isAlwaysWin=true", true}, {"LevelTimeLimit", "", true}}) {
        Start(Level({Wave({Enemy()})}, Format("timeLimit=600 {0}", c.columns), c.kind), {Hero()});
        EXPECT_EQ(RunToEnd().isWin, c.isWin) << c.kind << c.columns;
        EXPECT_EQ(replays().replay.isWin, c.isWin);
        EXPECT_EQ(control().GetBattleFrame(), 601);
    }
}

TEST_F(Levels, InBulletTimeTheTimeLimitWaitsForALogicalStep) {
    Start(Level({Wave({Enemy()})}, "timeLimit=20"), {Hero()});
    control().SetBulletTimeActive(true);
    RunToEnd();
    EXPECT_EQ(control().GetBattleFrame(), 21);
    EXPECT_TRUE(control().isBulletTime());
    // The end must fall on a step that was really carried out, not on one that bullet time skips.
    EXPECT_FALSE(control().IsStepSkipped());
}

TEST_F(Levels, IsLostWhenTheLastHeroFalls) {
    StartFight({Hero("hp_SN=30")}, {Enemy("controllerId={0}", AttacksWith(Damage()))});
    const BattleResult& result = RunToEnd();
    EXPECT_EQ(std::tie(result.isWin, result.survivor, result.getHitTotal), std::tuple(false, 0, 30));
}

TEST_F(Levels, EachKindPlacesItsWavesAtItsFightAreas) {
    struct Case {
        const char* kind;
        const char* columns;
        const char* centers;  // in metres
    };
    // An ordinary level moves on by 34 metres after a win, up to 68, or follows its listed centers
    // and stays at the last. A LevelDefence does not move. A LevelTimeLimit stays too, but starts
    // its listed centers again from the first: 10 20 30 40 10 20.
    const Case cases[] = {
        {"Level", "", "0 34 68 68 "},
        {"Level", "isExtraFightCenter=true FightAreaCenterList=[100000; 200000]", "10 20 20 20 "},
        {"LevelDefence", "", "0 0 0 0 "},
        {"LevelTimeLimit", "", "0 0 0 0 0 0 "},
        {"LevelTimeLimit", "isExtraFightCenter=true FightAreaCenterList=[100000; 200000; 300000; 400000]",
         "10 20 30 40 10 20 "},
    };
    const std::int32_t wave = Wave({Enemy()});
    for (const Case& c : cases) {
        Start(Level({wave, wave, wave, wave}, c.columns, c.kind), {Hero()});
        std::string centers;
        // Four waves end in Victory, but an endless level never gets there, so six rounds are the
        // bound.
        for (int i = 0; i < 6 && control().currentState != State::Victory; ++i) {
            RunTo(State::StartGuildance);
            // Positions count 10000 to the metre. An enemy stands 5 metres right of the center and
            // the system unit 999 to the left of it, so an enemy at 390000 means a center at
            // 340000, printed as 34.
            EXPECT_EQ(Foe().x_SN - 50000, Peers().levels->GetFightAreaCenterX_SN());
            EXPECT_EQ(team().sysUnit()->x_SN + 999, Peers().levels->GetFightAreaCenterX_SN());
            centers += Format("{0} ", (Foe().x_SN - 50000) / 10000);
            WinFight();
        }
        EXPECT_EQ(centers, c.centers) << c.kind;
    }
}

TEST_F(Levels, AWaveOfNeutralUnitsCanBeWonToo) {
    const int chest = Figure("Unit", "AIController", "isNeutral=true");
    Start(Level({Wave({chest}), Wave({Enemy()}), Wave({chest})}), {Hero()});
    for (int wave = 1; wave <= 3; ++wave) {
        RunTo(State::Fight);
        // Neutral units are kept in list 4, which WinFight does not touch, so this test kills them
        // itself.
        for (Unit* unit : UnitList(Peers().units->GetUnitList(wave == 2 ? 2 : 4))) Kill(*unit);
        RunUntil([] { return control().currentState != State::Fight; }, 100);
    }
    EXPECT_EQ(control().currentState, State::Victory);
}

// A battle of two waves, on its way to the second. The second hero takes five times as long as the first.
class March : public Levels {
protected:
    void StartMarch(const std::string& heroColumns = "", const std::string& enemyColumns = "") {
        const int stroll = Row("UnitState", "actionLevel=Move isLoop=true speed_SN=0.02");
        const int slow = Row("UnitAction", "actionLevel=Move stateIdList=[{0}]", stroll);
        // The second enemy has 100000 hp so that it outlasts what a test does to it after the
        // march.
        Start(Level({Wave({Enemy()}), Wave({Enemy("hp_SN=100000 {0}", enemyColumns)})}),
              {Hero("{0}", heroColumns), Hero("actionMoveID={0}", slow)});
        RunTo(State::Fight);
        // Runs during the first fight, so that whatever it does to a hero is already in force when
        // the march begins.
        if (beforeVictory) beforeVictory();
        WinFight();
        RunTo(State::Move);
    }
    static bool HasArrived(const Unit& unit) { return unit.controller->isArriveOrderDest; }

    std::function<void()> beforeVictory;
};

TEST_F(March, DoesNotWaitForAStragglerWhoFallsOrLosesItsOrder) {
    // The order to march is held by the controller, so a new controller knows nothing of it and
    // would never report an arrival.
    const auto loseOrder = [](Unit& unit) { unit.SetController(unit.ca().controllerId.id); };
    for (const std::function<void(Unit&)>& lose : {std::function<void(Unit&)>(Kill), {loseOrder}}) {
        StartMarch();
        RunUntil([] { return HasArrived(Ally()); });
        Step(10);
        // Shows that the level does wait for the slow hero; without this the test would pass even
        // if stragglers were ignored from the start.
        ASSERT_EQ(control().currentState, State::Move);
        lose(Ally(1));
        RunTo(State::Fight);
    }
}

TEST_F(March, IsNotOverWhenAnEnemyHasReachedItsPlaceWhichFightsLater) {
    // Makes the enemy walk half a metre to the left as soon as it appears, from 390000 to 385000,
    // long before the slow hero arrives.
    const int step = Row("BuffCommand", "bForever=true isBasedOnSelf=true offsetXSN=-0.5");
    StartMarch("", Format("passiveSkillList=[{0}] controllerId={1}", Row("SkillPassive", "buffId={0}", step),
                          AttacksWith(Damage())));
    RunUntil([] { return Foe().x_SN == 385000; });
    // Gives the level one step to notice the enemy's arrival, which must not be taken for that of
    // the heroes.
    Step();
    EXPECT_EQ(control().currentState, State::Move);
    RunTo(State::StartGuildance);
    EXPECT_TRUE(HasArrived(Ally()) && HasArrived(Ally(1)));
    // The order that moved the enemy must not keep it from attacking once the fight is on.
    RunUntil([] { return Hp(Ally()) < 1000; });
}

TEST_F(March, TakesTransformedHeroesAlong) {
    const int form = Row("BuffPolymorph", "bForever=true cantBeDispelled=true list=[{0}]", Enemy());
    // The lambda refers to a local of the test, so StartMarch has to run before the test returns.
    beforeVictory = [&] { Cast(form, Ally(), Ally()); };
    StartMarch();
    RunTo(State::Fight);
    // The next center is at 340000, so only a hero who took part in the march can be beyond
    // 300000.
    EXPECT_GT(Ally().x_SN, 300000);
}

TEST_F(March, TakesHeroesInALaterPhaseAlong) {
    const int controller =
        Row("CardController", "shapeShiftList=[hpPercentSN=0.5 controllerID={0}]", Row("CardController"));
    beforeVictory = [&] {
        // Leaves 300 of 1000 hp, below the half at which the second controller takes over. The
        // steps after it let the change happen before the fight is won.
        Cast(Row("BuffDamage", "type=Real source=FixedValue skillRateFactorSN=700"), Foe(), Ally());
        Step(20);
    };
    StartMarch(Format("controllerId={0}", controller));
    RunTo(State::Fight);
    EXPECT_GT(Ally().x_SN, 300000);
}

TEST_F(March, KeepsThePlaceOfAHeroWithANewController) {
    beforeVictory = [] { Ally().SetController(Ally().ca().controllerId.id); };
    StartMarch();
    RunTo(State::StartGuildance);
    // The places are 3 and 1.5 metres left of the center at 340000. The new controller must not
    // cost the first hero its place in the row.
    EXPECT_EQ(std::tuple(Ally().x_SN, Ally(1).x_SN), std::tuple(310000, 325000));
}

TEST_F(March, LeavesAFlyerAtItsHeightThoughItWasKnockedUp) {
    beforeVictory = [] { Ally().KnockUp(2500, 0, Direction::left); };  // 49 steps, longer than an enemy takes to die
    StartMarch("isFly=true originFlyYSN=2");
    RunTo(State::Fight);
    // originFlyYSN=2 is two metres, or 20000 here; the height reached in the knock-up must not
    // become the new one.
    EXPECT_EQ(Ally().y_SN, 20000);
}

TEST_F(March, SummonsUseTheirSkillsAfterItToo) {
    const int thinker =
        Row("AIController", "skillList=[{0} activeFrame=50]", Strike(Damage(), "actionLevel=NormalSkill"));
    const int summon = Figure("Summon", "AIController", Format("controllerId={0}", thinker));
    beforeVictory = [&] { Cast(Row("BuffCallSummon", "summonID={0}", summon), Ally(), Ally()); };
    StartMarch();
    RunTo(State::Fight);
    // Long enough for a skill whose activeFrame is 50 to be used and to hit.
    Step(200);
    EXPECT_LT(Hp(Foe()), 100000);
}

TEST_F(Levels, AnEndlessLevelRepeatsItsWavesAndAStoryLevelEndsAfterItsFirst) {
    const Ids waves = {Wave({Enemy()}), Wave({Enemy()})};
    Start(Level(waves, "", "LevelTimeLimit"), {Hero()});
    for (int i = 0; i < 5; ++i) {
        // With two waves, rounds 0 to 4 fight waves 0, 1, 0, 1, 0.
        EXPECT_EQ(LevelManager::debug_currentEnemyWaveCAID, waves[i % 2]);
        WinFight();
    }
    // Progress is not capped at 1: five waves won out of two listed make 2.5.
    EXPECT_EQ(Peers().levels->GetLevelProgress(), 2.5f);

    Start(Level(waves, "", "PlotLevel"), {Hero()});
    WinFight();
    ASSERT_TRUE(Peers().levels->IsGameOver());
    EXPECT_TRUE(RunToEnd().isWin);
    // A story level that ends after its first wave is a win in the result, but its replay is not
    // marked as won.
    EXPECT_FALSE(replays().replay.isWin);
}

TEST_F(Levels, ScriptsDriveOnlyTheLevelOfTheBattle) {
    const std::int32_t level = Level({Wave({Enemy()})});
    Start(level, {Hero()});
    RunLua("Game.CBus.Instance:GetManager('LevelManager').currentLevel:MoveTo(70000)");
    EXPECT_EQ(team().sysUnit()->x_SN, 70000 - 999);
    const auto driveAnother = [&] {
        // Produce makes a second level object from the same record. Having the same id is not
        // enough to be driven by a script.
        RunLua(Format("Game.CBus.Instance:GetFactory('LevelFactory'):Produce({0}):MoveTo(80000)", level));
    };
    EXPECT_THAT(Thrown(driveAnother), HasSubstr("is not the level of the battle"));
}

TEST_F(Levels, ABadRecordIsNamedAndTheNextBattleRuns) {
    const std::int32_t wave = Wave({Enemy()});
    // Each text must occur in the error, so that the message leads to the faulty record or column.
    // The ids ending in 777 are ones that no row here has.
    const std::pair<std::int32_t, const char*> cases[] = {
        {20100777, "20100777"},
        {Level({21100777}), "21100777"},
        {Level({Wave({10000777})}), "10000777"},
        {Level({wave}, "bgIdList=[]"), "bgIdList is empty"},
        {Level({wave}, "isExtraFightCenter=true"), "FightAreaCenterList is empty"},
        {Level({}, "", "LevelTimeLimit"), "enemyWaveList is empty"},
        {Level({}, "randWaveList=[80300777]", "LevelRandWave"), "80300777"},
    };
    for (const auto& bad : cases) {
        EXPECT_THAT(Thrown([&] { Start(bad.first, {Hero()}); }), HasSubstr(bad.second));
        // A start that failed halfway must leave nothing behind that disturbs the next battle, so
        // a normal one is played to its win after each case.
        Start(Level({wave}), {Hero()});
        WinFight();
        EXPECT_TRUE(RunToEnd().isWin);
    }
    // Unlike a LevelTimeLimit, an ordinary level may have no waves; its progress is then 0.
    Start(Level({}), {Hero()});
    EXPECT_EQ(RunToEnd().level_progress, 0);
}

TEST_F(Levels, SetsUpSixHeroesTheTrainsWeaponsAndItsPanels) {
    const SpyViews views(*this);
    const std::int32_t weapon = Row("SkillPassive", "buffId={0}", Damage("source=FixedValue skillRateFactorSN=5"));
    // Only the last entry is applied. The first has no colon, the second no number and the third
    // no record, which makes the three warnings counted below. The system unit loses 5 once, even
    // with the 2 after the colon.
    setup.trainWeaponSkills = Format("{0},x:1,12300777:1,{0}:2", weapon);
    setup.isBattleTest = true;
    const std::int32_t front = Hero("line=1"), back = Hero("line=3");
    // Eight heroes are offered and six are taken.
    Start(Level({Wave({Enemy()})}, "saleLevelType=Core"), {front, back, front, back, front, back, front, back});
    EXPECT_EQ(team().roleList().size(), 6u);
    EXPECT_EQ(Hp(*team().sysUnit()), 1000 - 5);
    EXPECT_EQ(std::ranges::count(warnings, '\n'), 3) << warnings;
    // Order matters here: the test panel comes from isBattleTest, and the core view from the level
    // being of type Core.
    EXPECT_EQ(views.screen, "UI/Battle/TestLevel{\"isHide\":false}\nUI/Battle/Target\ncore view\n");
}

TEST_F(Levels, CountsTheListedBuffsOfThePlayersSide) {
    const std::int32_t counted = Damage(), other = Damage(), hero = Hero();
    Start(Level({Wave({Enemy()})}, Format("levelBuffList=[{0}] mvpType=CoreCount", counted)), {Hero(), hero});
    // Only the first and the last trigger count, which makes 2. The others fail on the owner's
    // side or on the buff, and the hero who owns both counted ones becomes the mvp.
    for (const auto& [buffId, owner] :
         {std::pair(counted, &Ally(1)), {counted, &Foe()}, {other, &Ally(1)}, {counted, &Ally(1)}}) {
        Peers().events->Broadcast(Events::OnBuffTrigger, Peers().buffFactory->Produce(buffId, {.owner = owner}, owner));
    }
    WinFight();
    EXPECT_EQ(RunToEnd().cores, "2");
    EXPECT_EQ(RunToEnd().mvpId, hero);
}

// Notes the guidance and the events of a battle, and lets the test end each guidance.
class Tutor : public ManagerBase, public IGuidance {
public:
    // Keeps the callback instead of calling it, which leaves the level waiting until the test ends
    // the guidance. The list must not be empty, as its first entry is noted.
    void CreateStageStartGuildance(std::span<const LevelGuildanceFVO> list, std::function<void()> onComplete) override {
        heard += Format("{0} ", list.front().guildanceID.id);
        finish = std::move(onComplete);
    }
    // The letter is a template argument, so that each event gets a listener of its own without
    // parameters.
    template <char letter>
    void Hear() {
        (heard += letter) += ' ';
    }

    std::string heard;
    std::function<void()> finish;
};

TEST_F(Levels, WaitsForItsGuidanceOnAFirstAttemptOnly) {
    CBus::Instance().RegManager(Make<Tutor>());
    Tutor& tutor = CBus::Instance().Get<Tutor>();
    auto& events = CBus::Instance().Get<EventManager>();
    events.AddListener(Events::BattleStatus_FirstBattleStart, tutor, &Tutor::Hear<'F'>);
    events.AddListener(Events::BattleStatus_FirstAdjust, tutor, &Tutor::Hear<'A'>);
    events.AddListener(Events::BattleStatus_BattleStart, tutor, &Tutor::Hear<'S'>);
    events.AddListener(Events::BattleStatus_BattleEnd, tutor, &Tutor::Hear<'E'>);
    const std::int32_t wave = Wave({Enemy()}, "startGuildanceList=[2] goingGuildanceList=[3] finishGuildanceList=[4]");
    const std::int32_t guided = Level({wave, wave, wave, wave}, "guildanceListZero=[1]");
    const auto play = [&] {
        RunUntil([&] {
            // Cleared before it is called, because ending one guidance can start the next at once,
            // and that one's callback must not be lost.
            if (const auto finish = std::exchange(tutor.finish, nullptr)) {
                const State waiting = control().currentState;
                // Five steps without a change of state show that the level really is held up.
                Step(5);
                EXPECT_EQ(control().currentState, waiting);
                finish();
            }
            if (control().currentState == State::Fight) WinFight();
            return Peers().levels->IsGameOver();
        });
        return std::exchange(tutor.heard, "");
    };

    Start(guided, {Hero()});
    // The 1 belongs to the level and comes once; 2, 3 and 4 belong to a wave's start, fight and
    // end. F is heard only in the first wave and A only in the second, and the last wave ends
    // without its 4.
    EXPECT_EQ(play(), "1 2 F S 3 E 4 2 A S 3 E 4 2 S 3 E 4 2 S 3 E ");
    StartPlayback(replays().replay.Serialize());
    // A playback has nobody to guide, so only the events remain, in the same order. A level
    // finished before behaves alike.
    EXPECT_EQ(play(), "F S E A S E S E S E ");
    setup.isLevelFinished = true;
    Start(guided, {Hero()});
    EXPECT_EQ(play(), "F S E A S E S E S E ");
}

TEST_F(Levels, DrawsItsWeatherFromWhatTheBackgroundAllows) {
    const std::int32_t usual = Row("WeatherBase"), rain = Row("WeatherBase"), fog = Row("WeatherBase");
    const std::int32_t banned = Row("WeatherBase"), night = Row("WeatherBase", "isSecond=true");
    struct Case {
        const char* columns;  // {0} is the rain, {1} the weather that the background forbids
        BattleSetup setup;
        // A reported -1 means that the usual weather stayed; a second of -1 means that there is
        // none.
        int created, reported, second = -1;
    };
    // A rate of 0 keeps the usual weather, and values in the setup replace the level's own list
    // and rate. One forbidden entry alone falls back to the usual weather, while two of them do
    // yield the forbidden one. Columns take a rate of 1 where the setup takes 10000.
    const Case cases[] = {
        {"weatherRateSN=0 weatherList=[{0}]", {}, usual, -1},
        {"weatherRateSN=1 weatherList=[{1}; {0}]", {}, rain, rain},
        {"weatherRateSN=1 weatherList=[{1}]", {}, usual, -1},
        {"weatherRateSN=1 weatherList=[{1}; {1}]", {}, banned, banned},
        {"weatherRateSN=1 weatherList=[{0}]", {.weatherList = {{fog}}}, fog, fog},
        {"weatherRateSN=1", {.weatherList = {{fog}}, .weatherRateSN = 0}, usual, -1},
        {"",
         {.secondWeatherList = {{night}}, .weatherSecondRateSN = 10000, .secondWeatherCount = 999},
         usual,
         -1,
         night},
    };
    const std::int32_t background = Row("Background", "forbidWeatherList=[{0}]", banned);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.columns);
        setup = c.setup;
        // Filled in separately, because {0} and {1} mean other values in the format below.
        const std::string columns = Format(c.columns, rain, banned);
        Start(Level({Wave({Enemy()})}, Format("bgIdList=[{0}] weatherId={1} {2}", background, usual, columns)),
              {Hero()});
        RunTo(BattleControlManager::State::Fight);
        EXPECT_EQ(Peers().weather->GetCurWeatherId(), c.created);
        EXPECT_EQ(Peers().weather->CurrentId(WeatherManager::Slot::Second), c.second);
        WinFight();
        EXPECT_EQ(std::tie(RunToEnd().weather_id, RunToEnd().second_weather_id), std::tie(c.reported, c.second));
    }
}

}  // namespace
}  // namespace rail::battle
