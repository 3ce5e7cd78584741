#include "framework/pools/entities_pool.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

struct Wagon : IPoolElement {
    void Clear() override {
        ++clears;
        SetPoolEntityId(-1);
    }
    int clears = 0;
};

TEST(EntitiesPool, FillsItselfAndTakesBackUpToItsCapacity) {
    using Pool = EntitiesPool<Wagon>;
    Pool::Generate(4, true, 0.3f, 0.05f);
    std::vector<std::unique_ptr<Wagon>> taken;
    for (int i = 0; i < 10; ++i) taken.push_back(Pool::Pop());
    for (const auto& wagon : taken) ASSERT_NE(wagon, nullptr);
    EXPECT_EQ(taken[9]->PoolEntityId() - taken[0]->PoolEntityId(), 9) << "each has its number";
    const Wagon* first = taken[0].get();
    int back = 0;
    for (auto& wagon : taken) back += Pool::Recycle(std::move(wagon)) ? 1 : 0;
    EXPECT_TRUE(Pool::Full());
    EXPECT_LE(back, 4);
    EXPECT_FALSE(Pool::Recycle(std::make_unique<Wagon>()));
    bool isFirstBack = false;
    for (int i = 0; i < 4; ++i) isFirstBack |= Pool::Pop().get() == first;
    EXPECT_TRUE(isFirstBack);
}

struct Ticket : Wagon {};

TEST(EntitiesPool, WithoutFillingItselfItRunsDry) {
    using Pool = EntitiesPool<Ticket>;
    Pool::Generate(2, false, 0.3f, 0.05f);
    EXPECT_NE(Pool::Pop(), nullptr);
    EXPECT_NE(Pool::Pop(), nullptr);
    EXPECT_EQ(Pool::Pop(), nullptr);
}

}  // namespace
}  // namespace rail
