/*
 * Checks how a battle level fills its waves: the level and attributes of an enemy, the enemies and
 * skills drawn from lists, the waves a seed picks, and the weighing of progress. The fixture tests
 * write records as rows of columns, fill in the setup, start a battle and read the result from the
 * units or the current level. The setup must be complete before Start. PickWeighted is tested
 * alone, on a seeded random source.
 */
#include <gmock/gmock.h>

#include <set>

#include "battle/flow/safe_math.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/levels/weighted_pick.h"
#include "battle/units/unit_manager.h"
#include "records/unit_ca.h"
#include "tests/battle/battle_fixture.h"

namespace rail::battle {
namespace {

class EnemyWaves : public testing::Test, public BattleFixture {
protected:
    // Refers to the list inside the current level, so a caller that starts another battle has to
    // copy it first.
    static const Ids& waves() { return Peers().levels->currentLevel->enemyWaveIdList; }
};

TEST_F(EnemyWaves, EnemyLevelsFollowTheRequestThePlayerOrTheDifficulty) {
    struct Case {
        const char* columns;
        BattleSetup setup;
        int level;
    };
    const char* const harder = "isCustomDifficulty=true extraLevelOffset=5";
    // From the wave's level 8, difficulty 3 gives 8 + 2 x 5 = 18. A requested 30 stays 30, except
    // in a Daily level, which adds the same 10. A player's level 45 halved, plus 3, is cut to 25.
    // Results are held between 1 and 100, and enemyLevelMin raises the lower bound to 6.
    const Case cases[] = {
        {"", {}, 8},
        {harder, {.difficulty = 3}, 18},
        {harder, {.difficulty = 3, .enemyLevel = 30}, 30},
        {"saleLevelType=Daily isCustomDifficulty=true extraLevelOffset=5", {.difficulty = 3, .enemyLevel = 30}, 40},
        {"isEnemyLvEquilsPlayer=true adaptLvSN=2 enemyLvOffset=3", {.playerLv = 45}, 25},
        {"isEnemyLvEquilsPlayer=true adaptLvSN=2 enemyLvOffset=-30", {.playerLv = 45}, 1},
        {"isEnemyLvEquilsPlayer=true adaptLvSN=0", {.playerLv = 45, .enemyLevelMin = 6}, 6},
        {"isEnemyLvEquilsPlayer=true", {.playerLv = 450}, 100},
    };
    for (const Case& c : cases) {
        setup = c.setup;
        Start(Level({Wave({Enemy()}, "lv=8")}, c.columns), {Hero()});
        EXPECT_EQ(Foe().lv, c.level) << c.columns;
    }
}

TEST_F(EnemyWaves, RatesMultiplyWithTheGrowthOfTheEnemysLevel) {
    // The list is indexed by the level itself, so level 1 takes the second entry: 1000 x 0.5 x 3 =
    // 1500. Level 2 lies past the end and gets no growth: 1000 x 0.5 = 500.
    Config("growthAttributeMultiId={0}",
           Row("GrowthAttributeMultiCA", "multiList=[hpMulti_SN=9; hpMulti_SN=3 atkMulty_SN=1 defMulti_SN=1]"));
    for (const auto& [level, hp] : {std::pair(1, 1500), {2, 500}}) {
        Start(Level({Row("EnemyWave", "lv={0} enemyList=[{1} hpRateSN=0.5]", level, Enemy())}), {Hero()});
        EXPECT_EQ(Hp(Foe()), hp);
    }
}

TEST_F(EnemyWaves, RandomEnemiesComeFromTheirListAndNeverGetASkillTwice) {
    const auto wound = [&](int points) {
        return Row("SkillPassive", "buffId={0}", Damage(Format("source=FixedValue skillRateFactorSN={0}", points)));
    };
    const std::int32_t skills = Row("EnemySkillList", "skillList=[{0} weight=1000; {1}; -1]", wound(1), wound(10));
    // Three draws from three entries must use up each entry once, so the loss is 1 + 10 in
    // whatever order they come. The weight of 1000 makes a repeat of the first skill very likely
    // if taken entries stayed in the draw.
    const std::int32_t controller = Row("AIController", "enemySkillList=[{0}; {0}; {0}]", skills);
    const std::int32_t drawn = Enemy();
    // The -1 leaves the level to the wave, hence the 8 below.
    const std::int32_t list = Row("LevelEnemyList", "enemyList=[{0} lv=-1 controllerId={1}]", drawn, controller);
    // A list replaces the enemy written beside it, and an empty list yields no enemy, so two
    // entries give one unit.
    const std::int32_t wave = Row("EnemyWave", "lv=8 enemyList=[{0} enemyListId={1}; {0} enemyListId={2}]", Enemy(),
                                  list, Row("LevelEnemyList"));
    Start(Level({wave}), {Hero()});
    ASSERT_EQ(Peers().units->GetUnitList(2).size(), 1u);
    EXPECT_EQ(Foe().ca().id, drawn);
    EXPECT_EQ(Foe().lv, 8);
    EXPECT_EQ(Hp(Foe()), 1000 - 1 - 10);
}

TEST(WeightedPick, TakesTheFirstEntryWhoseRunningSumReachesTheDraw) {
    struct Entry {
        int weight;
    };
    const auto pick = [](const std::vector<Entry>& entries) {
        SRandom::Init(0);  // draws 2345, then 5758
        const Entry* picked = PickWeighted<Entry>(entries);
        return std::pair(picked == nullptr ? -1 : picked - entries.data(), SRandom::Next(SRandom::RandomType::battle));
    };
    // An empty list and a lone weight of 0 use up no random number: the next one is still 2345.
    EXPECT_THAT(pick({}), testing::Pair(-1, 2345));
    EXPECT_THAT(pick({{0}}), testing::Pair(0, 2345));
    // 2345 out of 10000, scaled to the sum 100, is 23. A first weight of 23 reaches it, while 22
    // falls short and leaves it to the second entry.
    EXPECT_THAT(pick({{23}, {77}}), testing::Pair(0, 5758));
    EXPECT_THAT(pick({{22}, {78}}), testing::Pair(1, 5758));
    // 2345 scaled to the sum 4 is 0, which the running sum 0 already reaches, so an entry without
    // weight can win.
    EXPECT_THAT(pick({{0}, {4}}), testing::Pair(0, 5758));
}

TEST_F(EnemyWaves, ProgressWeighsBossesAndCountsWounds) {
    Config("bossProgMutiple=8");
    Start(Level({Wave({Enemy()}), Wave({Enemy("isBoss=true"), Enemy()})}), {Hero("atk_SN=500")});
    RunTo(BattleControlManager::State::Fight);
    EXPECT_EQ(Peers().levels->GetLevelProgress(), 0);
    Kill(Foe());
    RunUntil([] { return Peers().levels->currentEnemyWave() == 2; });
    RunTo(BattleControlManager::State::Fight);
    // Takes 500 of the boss's 1000 hp. With a boss counting as 8 and others as 1, progress is (1 +
    // 0.5 x 8) / (1 + 8 + 1) = 0.5.
    Cast(Damage(), Ally(), Foe(0));
    EXPECT_EQ(Peers().levels->GetLevelProgress(), 0.5f);
}

TEST_F(EnemyWaves, RandomWavesDependOnTheSeedAlone) {
    const std::int32_t enemy = Enemy(), hero = Hero();
    const std::int32_t late = Wave({enemy}, "waveAfter=true"), early = Wave({enemy}), fixed = Wave({enemy});
    const std::int32_t pool = Row("WaveList", "enemyRandWaveList=[{0} weight=10; {1} weight=10]", late, early);
    const std::int32_t level =
        Level({fixed, fixed}, Format("randWaveList=[{0}] randWaveMinLimit=0 randWaveLimit=7", pool), "SecurityLevel");
    std::set<std::ptrdiff_t> fixedCounts;
    for (setup.randomSeed = 0; setup.randomSeed < 20; ++setup.randomSeed) {
        Start(level, {hero});
        const Ids drawn = waves();
        ASSERT_EQ(drawn.size(), 3u);
        // The order is random waves without waveAfter, then those with it, then the fixed ones;
        // "late" is late only among the random waves.
        EXPECT_TRUE(std::ranges::is_sorted(drawn, {}, [&](std::int32_t id) {
            return id == early ? 0 : id == late ? 1 : 2;
        }));
        fixedCounts.insert(std::ranges::count(drawn, fixed));
        StartPlayback(replays().replay.Serialize());
        EXPECT_EQ(waves(), drawn);
    }
    EXPECT_THAT(fixedCounts, testing::ElementsAre(0, 1, 2));

    // Listed ids keep their given order, against the sorting above, and an unreadable entry is
    // skipped.
    setup.enemy_ids = Format("{0},what,{1}", late, early);
    Start(level, {hero});
    EXPECT_EQ(waves(), Ids({late, early}));
    setup.enemy_ids = "what";  // must not win the level without a fight
    Start(level, {hero});
    EXPECT_EQ(waves().size(), 3u);
}

}  // namespace
}  // namespace rail::battle
