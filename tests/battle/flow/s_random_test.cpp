/*
 * Pins the battle's random numbers to exact values and checks the chance rolls built on them.
 * Seeds are kept per stream and per thread, and Init affects only the thread that calls it. Most
 * rolls are seeded right before the draw, so the number they compare with is known.
 */
#include "battle/flow/s_random.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/error/exception.h"
#include "battle/flow/prd_rolls.h"
#include "battle/flow/safe_math.h"

namespace rail {
namespace {

constexpr auto battle = SRandom::RandomType::battle;
constexpr auto ai = SRandom::RandomType::ai;

TEST(SRandom, StreamsAreRepeatableAndIndependent) {
    SRandom::Init(0);
    EXPECT_EQ(SRandom::Next(battle), 2345);
    EXPECT_EQ(SRandom::Next(battle), 5758);
    // The two battle draws have not moved this stream, which starts at its own first number.
    EXPECT_EQ(SRandom::Next(ai), 2345);

    SRandom::Init(1);
    const std::int64_t first[] = {SRandom::Next(battle), SRandom::Next(battle), SRandom::Next(battle)};
    // Seeds 65536 apart, here 1 and 65537, give the same sequence.
    SRandom::Init(65537);
    for (std::int64_t value : first) EXPECT_EQ(SRandom::Next(battle), value);
}

TEST(SRandom, ThreadsStartUnseeded) {
    SRandom::Init(0);
    std::thread([] {
        EXPECT_THROW(SRandom::GetRandSeed(battle), MissingKeyException);
        EXPECT_EQ(SRandom::Next(battle), 2422);
        EXPECT_EQ(SRandom::GetRandSeed(battle), 32422);
        EXPECT_THROW(SRandom::Next(static_cast<SRandom::RandomType>(2)), ArgumentException);
    }).join();
    // The other thread's draw left this thread's stream at its start.
    EXPECT_EQ(SRandom::Next(battle), 2345);
}

TEST(SRandom, ProbabilityComparesWithTheNextDraw) {
    const auto holds = [](std::int64_t chance_SN, std::int64_t max_SN) {
        SRandom::Init(0);  // draws 2345
        return SafeMath::CountProbability(chance_SN, max_SN);
    };
    EXPECT_TRUE(holds(2346, 10000));
    EXPECT_FALSE(holds(2345, 10000));
    EXPECT_FALSE(holds(0, 10000));
    // The draw is scaled to the maximum: 2345 of 10000 becomes 4690 of 20000. The chance must be
    // greater, as an equal one fails.
    EXPECT_TRUE(holds(4691, 20000));
    EXPECT_FALSE(holds(4690, 20000));
}

TEST(PrdRolls, GrowWithEveryMissOfTheSameId) {
    PrdRolls rolls;
    const auto roll = [&](std::int64_t chance_SN, int id, int seed) {
        SRandom::Init(seed);
        return rolls.Roll(chance_SN, id);
    };
    // At 25% the thresholds are 849, 1698 and 2547 for the first three attempts. The draw is always 2345.
    EXPECT_FALSE(roll(2500, 7, 0));
    EXPECT_FALSE(roll(2500, 7, 0));
    EXPECT_FALSE(roll(2500, 8, 0)) << "another id starts at its own first try";
    // Third try for id 7: the draw 2345 is below 2547 and hits.
    EXPECT_TRUE(roll(2500, 7, 0));
    EXPECT_FALSE(roll(2500, 7, 0)) << "a hit starts over";

    // A chance above 10000 hits and a negative one misses, whatever the seed.
    for (int seed = 0; seed < 100; ++seed) {
        ASSERT_TRUE(roll(25000, 1, seed));
        ASSERT_FALSE(roll(-5, 2, seed));
    }
}

TEST(PrdRolls, LongRunRateMatchesTheChance) {
    SRandom::Init(99);
    PrdRolls rolls;
    int hits = 0;
    for (int i = 0; i < 60000; ++i) hits += rolls.Roll(5000, 1) ? 1 : 0;
    // The fixed seed makes the count the same on each run.
    EXPECT_NEAR(hits, 30000, 1500);
}

}  // namespace
}  // namespace rail
