/*
 * Checks pools that hand out numbered elements and take them back. Generate fills a pool, Pop
 * passes ownership of an element to the caller, and Recycle or Push gives it back unless the pool
 * is full. All of this is static state for each element type, so a test can't share a type with
 * another one.
 */
#include "framework/pools/entities_pool.h"

#include <gtest/gtest.h>

#include "tests/framework/pools/log_lines.h"

namespace rail {
namespace {

// A separate class, and so a separate pool, for each test.
template <int Use>
class Ticket : public IPoolElement {
public:
    void Clear() override {
        SetPoolEntityId(-1);
        owner.clear();
    }
    std::string owner;
};

TEST(EntitiesPool, RefillsWhenLow) {
    using Pool = EntitiesPool<Ticket<0>>;
    Pool::Generate(10, true, 0.3f, 0.05f);
    EXPECT_EQ(Pool::Capacity(), 10);
    EXPECT_TRUE(Pool::Full());
    Pool::Generate(20, true, 0.3f, 0.05f);
    EXPECT_EQ(Pool::Capacity(), 10) << "a full pool stays as it is";

    std::vector<std::unique_ptr<Ticket<0>>> taken;
    for (int i = 0; i < 20; ++i) {
        taken.push_back(Pool::Pop([i](Ticket<0>& ticket) {
            // The callback runs before the element is numbered, so it still sees the -1 that Clear
            // sets.
            EXPECT_EQ(ticket.PoolEntityId(), -1);
            ticket.owner = std::to_string(i);
        }));
        // Ids run on across refills: twenty pops from a pool of ten give 0 to 19.
        EXPECT_EQ(taken.back()->PoolEntityId(), i);
    }
    // Three were left, so seven fit.
    int returned = 0;
    const LogLines lines;
    for (auto& ticket : taken) returned += Pool::Recycle(std::move(ticket)) ? 1 : 0;
    EXPECT_EQ(returned, 7);
    EXPECT_EQ(lines.text.front(), "Pool::Recycle():The pool queue(Ticket<0>) had been overflow!(Capacity:10/10)");

    Pool::Clear();
    EXPECT_FALSE(Pool::Full());
    Pool::Generate(10, false, 1, 1);
    EXPECT_EQ(Pool::Pop()->PoolEntityId(), 0) << "ids begin again";
}

TEST(EntitiesPool, PoppingWhenEmptyThrowsUnlessThreadSafe) {
    EXPECT_THROW(EntitiesPool<Ticket<1>>::Pop(), InvalidOperationException);
    const LogLines lines;
    // The thread-safe pool reports an empty queue with a null pointer and a log line, so its
    // callers must check the result.
    EXPECT_EQ(ThreadSafePool<Ticket<1>>::Pop(), nullptr);
    EXPECT_EQ(lines.text,
              std::vector<std::string>{"ThreadSafePool::TryDequeue():Failed!(Ticket<1> Capacity:0/999) left in pool!"});
}

TEST(EntitiesPool, IsFirstInFirstOut) {
    using Pool = ThreadSafePool<Ticket<2>>;
    Pool::Generate(1, false, 1, 1);
    // One element already fills this pool, so another is refused until the first has been popped.
    EXPECT_FALSE(Pool::Push(std::make_unique<Ticket<2>>()));
    auto first = Pool::Pop();
    Ticket<2>* const known = first.get();
    EXPECT_TRUE(Pool::Push(std::move(first)));
    EXPECT_EQ(Pool::Pop().get(), known);
}

}  // namespace
}  // namespace rail
