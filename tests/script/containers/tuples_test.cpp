/*
 * Checks the text form of small fixed tuples and the bounds of the random helpers, including
 * empty, reversed and certain-outcome inputs.
 */
#include "script/containers/tuples.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "script/containers/random.h"

namespace rail::vj {

TEST(Tuples, ConvertToStrings) {
    EXPECT_EQ((Pair<int, int>{5, 7}).ToString(), "5,7");
    EXPECT_EQ((Pair3<int, double, String>{1, 0.5, "x"}).ToString(), "a:1 b:0.5 c:x");
    EXPECT_EQ((Pair4<int, int, int, int>{1, 2, 3, 4}).ToString(), "a:1 b:2 c:3 d:4");
    EXPECT_EQ((Pair5<int, int, int, int, int>{1, 2, 3, 4, 5}).ToString(), "a:1 b:2 c:3 d:4 e:5");
}

TEST(Random, KeepsToItsRange) {
    int counts[3] = {};
    // The upper bound is exclusive, so the draws are -1, 0 and 1, and adding 1 makes them indices
    // 0 to 2. About 1000 draws fall on each.
    for (int i = 0; i < 3000; ++i) ++counts[Random::Range(-1, 2) + 1];
    for (const int count : counts) EXPECT_GT(count, 800);

    EXPECT_EQ(Random::Range(3, 3), 3);
    EXPECT_THROW(Random::Range(4, 3), OutOfRangeException);
    // Float bounds may come in reverse order; integer bounds may not.
    const float between = Random::Range(3.0f, 2.0f);
    EXPECT_TRUE(between >= 2 && between <= 3);
    EXPECT_EQ(Random::Binomial(0, 0.5f), 0);
    EXPECT_EQ(Random::Binomial(100, 1), 100);
    EXPECT_EQ(Random::Binomial(100, 0), 0);
}

}  // namespace rail::vj
