// The weather manager and environments, driven by their buffs.

#include <gmock/gmock.h>

#include "battle/flow/battle_data.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/weather/environment_base.h"
#include "battle/weather/weather_manager.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/settings/game_setting.h"
#include "engine/platform/player_prefs.h"
#include "records/unit_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Slot = WeatherManager::Slot;

// Weathers occupy one of two slots and hit both teams and neutral units; environments stand at a
// place and hit the chosen sides. Points(10) makes a hit visible as 10 lost health, so HitSteps
// tells when hits fall and the remaining health how many there were.
class Weathers : public BuffDuel {
protected:
    static WeatherManager& weather() { return *Peers().weather; }
    std::int32_t Hail(const std::string& columns) { return Row("WeatherBase", "buffId={0} {1}", Points(10), columns); }
    void ChangeTo(std::int32_t id, int frames) {
        Take(Row("BuffChangeWeather", "weatherId={0} durationFrame={1}", id, frames));
    }
    // Adds the table row alone; Light brings the environment into the battle.
    std::int32_t Fire(const std::string& columns = "") {
        return Row("EnvironmentBase", "buffId={0} {1}", Points(10), columns);
    }
    // At the foe's feet, against the hero's enemies.
    EnvironmentBase& Light(std::int32_t envId, const std::string& columns = "") {
        Give(Row("BuffAddEnv", "envId={0} isAtBattleCenter=false isToEnemy=true {1}", envId, columns));
        // The newest environment is last in the list. The buff must really have added one, or this
        // would be an older one or the back of an empty list.
        return *weather().envList().back();
    }
};

TEST_F(Weathers, EachSlotGivesItsBuffToEveryoneAtItsOwnInterval) {
    Unit& neutral = AddUnit(3, 20);
    const std::int32_t first = Hail("intervalFrame=2"), second = Hail("intervalFrame=4 isSecond=true");
    ChangeTo(first, 100);
    ChangeTo(second, 100);
    // An interval of n leaves n steps between two hits. Interval 2 hits at 3, 6 and 9, interval 4
    // at 5 and 10: five hits, so 1000 health falls to 950.
    EXPECT_THAT(HitSteps(*foe, 10), ElementsAre(3, 5, 6, 9, 10));
    EXPECT_EQ(Hp(*hero), 950);
    EXPECT_EQ(Hp(neutral), 950);
    EXPECT_EQ(engine::PlayerPrefs::Get().GetInt("secondWeather"), second);

    // The second slot holds another id, so this request stops nothing.
    Take(Row("BuffStopWeatherById", "envId={0} isSecond=true", first));
    EXPECT_EQ(weather().CurrentId(Slot::Second), second);
    Take(Row("BuffStopWeatherById", "envId={0}", first));
    // The second weather keeps its count: its next hit is due at step 15, the fifth of these six.
    EXPECT_THAT(HitSteps(*foe, 6), ElementsAre(5));
}

TEST_F(Weathers, ATimedChangeReturnsToTheDefaultAndOnlyNewWeathersAreAnnounced) {
    const std::int32_t usual = Row("WeatherSnow"), hail = Hail("");
    const std::int32_t isHailing = Row("BuffJudgeWeather", "weather={0}", hail), mark = Lasting("BuffSustain");
    weather().SetDefaultWeather(usual, 5);
    Hear(Events::WeatherChange, "change");
    // The mark follows the hail: level 1 while it lasts, 0 once the default is back.
    Take(Lasting("BuffOnWeatherChange", "weatherId={0} buffId={1}", hail, mark));
    EXPECT_EQ(Give(isHailing), branch::no);

    ChangeTo(hail, 1);
    // The same weather again is not a change, so one event is heard. The new time replaces the old
    // one: three hits, not 1 + 3.
    ChangeTo(hail, 3);
    EXPECT_EQ(TakeHeard(), "change ");
    EXPECT_EQ(Give(isHailing), branch::yes);
    EXPECT_EQ(hero->buffSystem().GetBuffLevel(mark), 1);
    EXPECT_THAT(HitSteps(*foe, 9), ElementsAre(1, 2, 3));
    EXPECT_EQ(weather().GetCurWeatherId(), usual);
    EXPECT_EQ(TakeHeard(), "change ");
    EXPECT_EQ(hero->buffSystem().GetBuffLevel(mark), 0);

    // With a duration of 0 the weather ends before its first hit.
    ChangeTo(Hail("isSecond=true"), 0);
    EXPECT_THAT(HitSteps(*foe, 3), IsEmpty());
    EXPECT_EQ(weather().Current(Slot::Second), nullptr);
}

TEST_F(Weathers, AChangeThatAnswersTheReturnOfTheDefaultEndsInTimeToo) {
    const std::int32_t usual = Row("WeatherBase"), fog = Row("WeatherBase"), rain = Row("WeatherBase");
    weather().SetDefaultWeather(usual, 5);
    // Answers the default weather with five frames of rain, which starts a change from within the
    // return to the default.
    const std::int32_t answer = Lasting("BuffOnWeatherChange", "weatherId={0} buffId={1}", usual,
                                        Row("BuffChangeWeather", "weatherId={0} durationFrame=5", rain));
    Take(answer);
    ChangeTo(fog, 3);
    Step(4);
    EXPECT_EQ(weather().GetCurWeatherId(), rain);
    // Without this, the next return of the default would bring the rain back again.
    hero->Dispel(answer, 1, false);
    Step(6);
    EXPECT_EQ(weather().GetCurWeatherId(), usual);
}

TEST_F(Weathers, OneThatLandsInTheOtherSlotEndsTheWeatherThere) {
    weather().CreateWeather(Hail("isSecond=true"), 0, false);
    const WeatherBase* replaced = weather().Current(Slot::Second);
    // The row's isSecond decides where the weather lands, even though the primary slot is asked
    // for.
    weather().Change(Slot::Primary, Hail("isSecond=true"), 0, 9);
    EXPECT_TRUE(replaced->isRecycled);
}

TEST_F(Weathers, PatchesSeeAChangeUnderTheNameOfItsSlot) {
    BDHUManager& patches = *BDHUManager::Instance();
    std::string seen;
    patches.AddPatch("WeatherManager", BDHUManager::PATCH_TYPE_FUNC, "spy");
    patches.PushFunc("spy", [&](std::string_view, std::string_view label, Object*, const Value&) {
        if (label.find("Second") != label.npos) seen += Format("{0} ", label);
    });
    ChangeTo(Hail("isSecond=true"), 9);
    // The patch function refers to the local `seen`, so it has to be removed before the test
    // returns.
    patches.Clear();
    // The stop pair lies inside the change pair, though this test has put nothing into the second
    // slot before.
    EXPECT_EQ(seen,
              "beforeChangeSecondWeather beforeStopSecondWeather afterStopSecondWeather afterChangeSecondWeather ");
}

TEST_F(Weathers, AnEnvironmentRegisteredByHandLeavesTheListWhenRecycled) {
    EnvironmentBase* fire = Peers().weatherFactory->Produce<EnvironmentBase>(Fire());
    // Produce alone doesn't list the environment; after RegEnv, recycling it has to take it out
    // again.
    weather().RegEnv(*fire);
    fire->Recycle();
    EXPECT_THAT(weather().envList(), IsEmpty());
}

TEST_F(Weathers, StepsThatBulletTimeInsertsCountForNothing) {
    ChangeTo(Hail(""), 5);
    Light(Fire("interval=0"), "duration=2");
    control().SetBulletTimeActive(true);
    // Five frames of hail give 5 hits. An environment lives one step longer than its duration, so
    // the fire gives 3. The steps inserted by bullet time must not add to either.
    EXPECT_EQ(Lost([&] { Step(100); }), 50 + 30);
}

TEST_F(Weathers, AnEnvironmentHitsTheChosenSidesWithinItsRadiusUntilItsTimeIsUp) {
    // The fire burns at 5 with radius 2. A unit at 6.9 is inside, one at 7 is on the edge and
    // counts as outside, and the ally at the very centre is spared for its side.
    Unit &near = AddUnit(2, 6.9), &atTheEdge = AddUnit(2, 7), &ally = AddUnit(1, 5);
    const std::int32_t fire = Fire(Format("interval=2 radiusSN=2 startEffectId={0} effectId={1} endEffectId={2}",
                                          Effect("spark"), Effect("flames"), Effect("smoke")));
    Hear(Events::OnEnvTrigger, "env");
    Light(fire, "duration=8");
    EXPECT_EQ(TakeShown(), "spark at 5 1 -3\nflames at 5 1 -3\n");
    // Duration 8 covers nine steps, so the hit at step 9 still falls. The environment is listed
    // until the tenth, which shows the end effect.
    EXPECT_THAT(HitSteps(*foe, 9), ElementsAre(3, 6, 9));
    EXPECT_EQ(std::tuple(Hp(near), Hp(atTheEdge), Hp(ally)), std::tuple(970, 1000, 1000));
    EXPECT_EQ(weather().GetEnvCountByID(fire), 1);
    Step();
    EXPECT_EQ(TakeShown(), "smoke at 5 1 -3\nflames ends\n");
    EXPECT_EQ(TakeHeard(), Format("env({0},1) env({0},0) ", fire));
}

TEST_F(Weathers, AnEnvironmentsHitsCountForTheUnitThatMadeIt) {
    const_cast<GameSetting&>(*Peers().setting).logSwitch_buff = true;
    Set(hero->ca().id, "name=Ann");
    Light(Fire("interval=0 radiusSN=1"), "duration=1");
    Step(2);
    BattleData& data = team().battleData();
    // Duration 1 with interval 0 covers two steps, so two hits of 10 are credited to the hero.
    EXPECT_EQ(data.result().roleInfoList.Get(hero->ca().id).damage, 20);
    EXPECT_THAT(std::string(data.damageLog[hero->ca().id].View()), HasSubstr(Format("{0}:Ann", hero->ca().id)));
}

TEST_F(Weathers, TheBuffPlacesTheEnvironmentAndChoosesItsSidesAndLifetime) {
    const std::int32_t fire = Fire();
    const std::int32_t buff = Row("BuffAddEnv", "envId={0} offsetXSN=2 isToAlly=true duration=7 durationTag=A", fire);
    // Sides are relative to the caster: the foe casts here, so its ally side is team 2. Tag A has
    // no value yet, which leaves the row's duration of 7.
    Cast(buff, *foe, *hero);
    const EnvironmentBase& centred = *weather().envList().back();
    EXPECT_EQ(centred.xSN(), Peers().levels->GetFightAreaCenterX_SN() + 2'0000);
    EXPECT_EQ(std::tie(centred.isToTeam1, centred.isToTeam2, centred.durationIndex), std::tuple(false, true, 7));

    Set(buff, "isAtBattleCenter=false");
    Place(*hero, 0, Direction::left);
    // The snapshot's 12.5 replaces the 7 and is cut to 12. With the hero turned left, the offset
    // is taken away from the foe's position: 5 - 2 = 3.
    Give(buff, NewSnapshot("A", 12'5000));
    const EnvironmentBase& placed = *weather().envList().back();
    EXPECT_EQ(placed.xSN(), 3'0000);
    EXPECT_EQ(std::tie(placed.isToTeam1, placed.isToTeam2, placed.durationIndex), std::tuple(true, false, 12));

    Snapshot& counted = NewSnapshot();
    Give(Row("BuffRecordEnvCountByID", "env={0} tag=R", fire), counted);
    EXPECT_EQ(counted.GetValueSN("R", true), 2'0000);
}

TEST_F(Weathers, BuffsLengthenSpeedUpAndClearEnvironments) {
    const std::int32_t fire = Fire(Format("interval=60 radiusSN=2 endEffectId={0}", Effect("smoke")));
    EnvironmentBase& env = Light(fire, "duration=200");
    EnvironmentBase& stale = Light(fire, "duration=200");
    // An environment with another battle number can still be lengthened, but it isn't sped up or
    // cleared by id, and it hits nobody.
    --stale.battleNO;

    const std::int32_t lengthen = Row("BuffEnvAddDuration", "frameAdd=50 radiusSN=3 envList=[{0}; {0}]", fire);
    Take(lengthen);  // from exactly 5 metres away
    Give(lengthen);
    // One addition of 50. The hero stands exactly where the radii 3 and 2 end together, which is
    // too far, and the id listed twice counts once.
    EXPECT_EQ(std::tie(env.durationIndex, stale.durationIndex), std::tuple(250, 250));

    // The number of whole intervals is kept: 250 / 60 gives 4, and 4 * 10 is 40. The second
    // request, with 3, finds the environment already sped up and changes nothing, so hits come
    // every 11 steps.
    for (const int interval : {10, 3}) Give(Row("BuffEnvAtOnce", "env={0} interval={1}", fire, interval));
    EXPECT_EQ(std::tie(env.durationIndex, stale.durationIndex), std::tuple(40, 250));
    EXPECT_THAT(HitSteps(*foe, 25), ElementsAre(11, 22));

    Give(Row("BuffClearEnvById", "envId={0} isEndEffect=false", fire));
    // Long enough to pass an interval of 60, so the environment that is left would show itself if
    // it could hit.
    EXPECT_THAT(HitSteps(*foe, 70), IsEmpty());
    EXPECT_THAT(weather().envList(), ElementsAre(&stale));
    EXPECT_EQ(TakeShown(), "");
}

TEST_F(Weathers, AnEnvironmentRestartsThePrimaryWeathersInterval) {
    ChangeTo(Hail("intervalFrame=5"), 100);
    Light(Fire("interval=2"), "duration=6");
    // The hail alone would hit at 6 and 12. The fire triggers at 3 and 6 and restarts the hail's
    // count, with step 6 already part of the new one, so the sixth step of it is 11. The hero
    // isn't a target of the fire and shows the hail alone.
    EXPECT_THAT(HitSteps(*hero, 12), ElementsAre(11));
}

TEST_F(Weathers, ADelayedEnvironmentLeavesAtOnceButShowsLongerAndIsAlwaysAnnounced) {
    const std::int32_t fire = Fire(Format("recycleDelayFrame=3 effectId={0}", Effect("flames")));
    // Levels add up, so this mark counts how often the end of the environment is announced.
    const std::int32_t mark = Lasting("BuffSustain", "levelMax=9 overlayType=AddSource");
    Give(Lasting("BuffEnvTriggerByID", "env={0} removeEnvBuff={1}", fire, mark));
    const EnvironmentBase& env = Light(fire, "duration=0");
    // It leaves the list and is announced when its time is up, but the object and its effect stay
    // for the delay.
    Step(2);
    EXPECT_THAT(weather().envList(), IsEmpty());
    EXPECT_FALSE(env.isRecycled);
    RunUntil([&] { return env.isRecycled; }, 4);
    EXPECT_THAT(TakeShown(), HasSubstr("flames ends"));
    EXPECT_EQ(buffs().GetBuffLevel(mark), 1);

    Light(fire);
    // Removal by force announces the end as well, without a step in between.
    weather().RemoveAllEnv();
    EXPECT_EQ(buffs().GetBuffLevel(mark), 2);
}

TEST_F(Weathers, TheEndOfTheBattleRemovesEverything) {
    // The durations are far longer than the battle, so what ends here is ended by the battle and
    // not by time.
    ChangeTo(Row("WeatherWithEffect", "effectId={0} endEffectId={1}", Effect("leaves"), Effect("gust")), 9999);
    Light(Fire(), "duration=9999");
    TakeShown();
    Kill(*foe);
    RunToEnd();
    Step();
    EXPECT_THAT(weather().envList(), IsEmpty());
    // -1 stands for no weather.
    EXPECT_EQ(weather().GetCurWeatherId(), -1);
    EXPECT_THAT(TakeShown(), testing::AllOf(HasSubstr("gust at"), HasSubstr("leaves ends")));
}

TEST_F(Weathers, MistakesInTheTableGiveOneLineEachAndTheBattleGoesOn) {
    const std::int32_t hail = Hail(""), spreads = Row("EnvironmentBase", "interval=0");
    const std::int32_t spread = Row("BuffAddEnv", "envId={0} isToAlly=true isToEnemy=true", spreads);
    // The environment's buff adds the same environment again. The row has to exist before the buff
    // can name it, so buffId is filled in afterwards.
    Set(spreads, "buffId={0} radiusSN=-1", spread);
    for (int i = 0; i < 2; ++i) {
        Give(Row("BuffAddEnv", "envId={0}", hail));
        ChangeTo(spreads, 9);
    }
    Give(spread);
    Step(20);
    // With interval 0 the environments add more of themselves in each step, until the limit of 200
    // stops them.
    EXPECT_EQ(weather().envList().size(), 200u);
    EXPECT_THAT(errors, testing::AllOf(HasSubstr("is not an environment"), HasSubstr("is not a weather"),
                                       HasSubstr("at most 200 environments")));
}

}  // namespace
}  // namespace rail::battle
