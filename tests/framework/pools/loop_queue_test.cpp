/*
 * Checks a ring of fixed size that overwrites its oldest item and is indexed from there.
 */
#include "framework/pools/loop_queue.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

TEST(LoopQueue, OverwritesTheOldestAndIndexesFromIt) {
    LoopQueue<char> ring(3);
    EXPECT_THROW(ring.Pop(), InvalidOperationException);
    ring.Push('a');
    EXPECT_EQ(ring[2], 'a');
    EXPECT_EQ(ring[0], '\0');
    for (const char item : {'b', 'c', 'd'}) ring.Push(item);
    // With room for three, 'd' has replaced 'a'. Index 3 wraps around to the oldest item, 'b'.
    EXPECT_EQ(std::string({ring[0], ring[1], ring[2], ring[3]}), "bcdb");
    EXPECT_EQ(ring.Next(), 'b');
    EXPECT_EQ(ring.Current(), 'd');

    EXPECT_EQ(ring.Pop(), 'd');
    EXPECT_EQ(ring.length, 2);
    EXPECT_EQ(ring.ptr, 0);
    ring.Forward();
    EXPECT_EQ(ring.Current(), 'd') << "the slot keeps what it held";
    EXPECT_THROW(ring[-1], OutOfRangeException);
}

}  // namespace
}  // namespace rail
