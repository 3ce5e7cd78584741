/*
 * Checks the static ObjectPool and its thread-safe relative ThreadPool, which work with plain
 * types that have a PoolId and a Clear method. Generate fixes the capacity and the warning line,
 * Pop hands out numbered records, and Recycle takes them back while there is room. Misuse is
 * logged rather than thrown.
 */
#include "framework/pools/object_pool.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

#include "tests/framework/pools/log_lines.h"

namespace rail {
namespace {

// The parameter only makes distinct types, so that no test finds a pool already set up by another.
template <int Use>
struct Parcel {
    void Clear() { weight = 0; }
    std::int64_t PoolId = -1;
    int weight = 0;
};

TEST(ObjectPool, InitializesOnceAndRefillsToItsWarningLine) {
    using Pool = ObjectPool<Parcel<0>>;
    Pool::Generate(10, true, 0.25f, false);
    // The pool is already set up, so this call changes nothing.
    Pool::Generate(50, false, 1, true);
    EXPECT_EQ(Pool::Capacity(), 10);
    // A quarter of 10 is 2.5, which becomes 3.
    EXPECT_EQ(Pool::WarningLine(), 3);

    std::vector<std::unique_ptr<Parcel<0>>> taken;
    for (int i = 0; i < 15; ++i) {
        taken.push_back(Pool::Pop());
        EXPECT_EQ(taken.back()->PoolId, i);
    }
    const LogLines lines;
    int returned = 0;
    for (auto& parcel : taken) returned += Pool::Recycle(std::move(parcel)) ? 1 : 0;
    EXPECT_EQ(returned, 7) << "three were left";
    EXPECT_EQ(lines.text.front(),
              "ObjectPool::Recycle():The pool queue(Parcel<0>) had been overflow!(Capacity:10/10 AllowOverflow:False)");
    // Removes the three records that never left, so that the next one is the first that was
    // recycled. It still has its number 0.
    for (int i = 0; i < 3; ++i) Pool::Pop();
    EXPECT_EQ(Pool::Pop()->PoolId, 0) << "an id is for good";
}

TEST(ObjectPool, WarningLinesStayWithinTheCapacity) {
    ObjectPool<Parcel<1>>::Generate(-1, false, 0, false);
    EXPECT_EQ(ObjectPool<Parcel<1>>::Capacity(), 999);
    // A ratio of 0 doesn't switch the line off, and one of 5 below is cut to the capacity of 10.
    EXPECT_EQ(ObjectPool<Parcel<1>>::WarningLine(), 100);
    ThreadPool<Parcel<1>>::Generate(-1, false, 5, false);
    EXPECT_EQ(ThreadPool<Parcel<1>>::WarningLine(), 10);
}

TEST(ObjectPool, EmptyOrUninitializedPoolsLogErrors) {
    const LogLines lines;
    EXPECT_EQ(ObjectPool<Parcel<2>>::Pop(), nullptr);
    EXPECT_FALSE(ObjectPool<Parcel<2>>::Recycle(std::make_unique<Parcel<2>>()));
    // Unlike ObjectPool, an empty ThreadPool still gives a record, but an unnumbered one.
    EXPECT_EQ(ThreadPool<Parcel<2>>::Pop()->PoolId, -1);
    EXPECT_EQ(lines.text, (std::vector<std::string>{
                              "ObjectPool::Pop():The pool had not been initialized!(Parcel<2>)",
                              "ObjectPool::Recycle():The pool had not been initialized!(Parcel<2>)",
                              "ThreadPool::Pop():There is no element(Parcel<2> Capacity:0/10) left in the pool!",
                          }));
}

TEST(ThreadPool, SeveralThreadsNeverShareARecordOrAnId) {
    using Pool = ThreadPool<Parcel<3>>;
    constexpr int threadCount = 4, rounds = 500;
    // Holds exactly the 2000 records that the threads take, as refilling is off.
    Pool::Generate(threadCount * rounds, false, 1, false);
    std::vector<std::vector<std::unique_ptr<Parcel<3>>>> taken(threadCount);
    std::vector<std::thread> threads;
    for (auto& mine : taken) {
        // Each thread fills its own vector, so only the pool itself is shared.
        threads.emplace_back([&mine] {
            for (int i = 0; i < rounds; ++i) mine.push_back(Pool::Pop());
        });
    }
    for (std::thread& thread : threads) thread.join();
    std::set<std::int64_t> ids;
    for (const auto& mine : taken) {
        for (const auto& parcel : mine) ids.insert(parcel->PoolId);
    }
    // A set drops duplicates, so any id given out twice would make it smaller than 2000.
    EXPECT_EQ(ids.size(), threadCount * rounds);
}

}  // namespace
}  // namespace rail
