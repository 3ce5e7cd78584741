#include "script/containers/chain.h"

#include <gtest/gtest.h>

namespace rail {

namespace {

std::string Text(const as3r::Chain<int>& chain) {
    std::string text;
    chain.DoChain([&](int item) { text += std::to_string(item); });
    int count = 0;
    for (auto* node = chain.Tail(); node != nullptr; node = node->pre) ++count;
    EXPECT_EQ(chain.Count(), count);
    return text;
}

}  // namespace

TEST(Chain, GrowsAndShrinksAtBothEnds) {
    as3r::Chain<int> chain;
    EXPECT_EQ(chain.PopFirst(), 0);
    EXPECT_EQ(chain.PopBack(), 0);
    chain.Add(1);
    chain.AddAtFirst(2);
    chain.Add(3);
    EXPECT_EQ(Text(chain), "213");
    EXPECT_EQ(chain.PopBack(), 3);
    EXPECT_EQ(chain.PopFirst(), 2);
    EXPECT_EQ(chain.PopFirst(), 1);
    EXPECT_EQ(chain.Head(), nullptr);
    EXPECT_EQ(chain.Tail(), nullptr);
}

TEST(Chain, ReusesRemovedNodes) {
    as3r::Chain<int> chain;
    chain.Add(1);
    chain.Add(2);
    const auto* freed = chain.Head();
    chain.PopFirst();
    chain.Add(3);
    EXPECT_EQ(chain.Tail(), freed);
    EXPECT_EQ(Text(chain), "23");
}

TEST(Chain, CursorRemovesDuringIteration) {
    as3r::Chain<int> chain;
    for (int i = 1; i <= 5; ++i) chain.Add(i);
    std::string seen;
    for (chain.MoveHead(); !chain.IteratorIsNull();) {
        seen += std::to_string(chain.Current());
        if (chain.Current() % 2 == 0) {
            chain.MoveNext();
        } else {
            chain.RemoveCurrent();
        }
    }
    EXPECT_EQ(seen, "12345");
    EXPECT_EQ(Text(chain), "24");
    chain.RemoveCurrent();  // the cursor is null
    EXPECT_FALSE(chain.MoveNext());
    EXPECT_EQ(Text(chain), "24");
}

TEST(Chain, SearchMovesTheCursor) {
    as3r::Chain<int> chain;
    for (int i = 1; i <= 3; ++i) chain.Add(i);
    EXPECT_TRUE(chain.Contains(2));
    EXPECT_FALSE(chain.Contains(9));
    EXPECT_EQ(chain.Current(), 2);
    EXPECT_EQ(chain.FirstMatch([](int item) { return item > 9; }), 0);
    EXPECT_EQ(chain.Current(), 3);
    EXPECT_EQ(chain.FirstMatch([](int item) { return item > 1; }, [](int item) { return 0.5 * item; }), 1);
    chain.RemoveCurrent();
    EXPECT_EQ(Text(chain), "13");
}

TEST(Chain, CursorIsResetWhenItsNodeIsRemoved) {
    as3r::Chain<int> chain;
    for (int i = 1; i <= 3; ++i) chain.Add(i);
    chain.MoveHead();
    chain.RemoveX([](int item) { return item < 3; });
    EXPECT_TRUE(chain.IteratorIsNull());
    chain.MoveHead();
    chain.Clear();
    EXPECT_TRUE(chain.IteratorIsNull());
    EXPECT_EQ(chain.Current(), 0);
}

}  // namespace rail
