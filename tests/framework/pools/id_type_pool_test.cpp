/*
 * Checks pools of shared, reusable objects, the manager that lists those pools, and a counter of
 * references. Get hands out an idle object or makes one, and Put returns it. A holder may keep its
 * pointer after that, so it compares a saved Id to learn whether the object is still the one it
 * took. The manager sits on the bus, which the fixture fills before each test and destroys after
 * it.
 */
#include "framework/pools/id_type_pool.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "engine/testing/headless_app.h"
#include "framework/pools/pool_classes.h"
#include "framework/pools/reference_counter.h"
#include "framework/pools/type_pool.h"
#include "tests/framework/pools/log_lines.h"

namespace rail {
namespace {

class Node : public IdType {
public:
    // Runs at each Get, not just for a new object: after one reuse the count is 2.
    void OnInit() override { ++uses; }
    void OnClear() override { children.clear(); }
    int uses = 0;
    std::vector<int> children;
};

class PoolsOnBus : public testing::Test {
protected:
    // Members are built before this body and destroyed after the destructor's, so the engine is
    // there for as long as the bus is in use.
    PoolsOnBus() { CBus::Instance().RegManager(Make<PoolManager>()); }
    ~PoolsOnBus() override { CBus::Instance().Destroy(); }

    engine::HeadlessApp app;
};

TEST_F(PoolsOnBus, AHolderSeesThatItsObjectWasReturnedOrReused) {
    const Shared<Node> first = IdTypePool<Node>::Get();
    const Shared<Node> second = IdTypePool<Node>::Get();
    // A copy is needed because reuse gives the object a new Id. The old number then stays invalid
    // for good, even though the pointer is the same.
    const std::int32_t id = second->Id;
    EXPECT_EQ(id, first->Id + 1);
    EXPECT_FALSE(second->IsDestroy(id));

    second->Put();
    second->Put();
    EXPECT_TRUE(second->IsDestroy(id));
    EXPECT_EQ(IdTypePool<Node>::Get(), second);
    EXPECT_TRUE(second->IsDestroy(id));
    EXPECT_EQ(second->Id, id + 1);
    EXPECT_EQ(second->uses, 2);

    IdTypePool<Node>::Put(*first);
    const LogLines lines;
    IdTypePool<Node>::Put(*first);
    EXPECT_TRUE(lines.text.at(0).starts_with("类型对象池,重复放入对象：")) << lines.text[0];
}

TEST_F(PoolsOnBus, TheManagerKnowsEachPoolOnceAndItsPoolsOutlastSceneChanges) {
    IdTypePool<Node>::Get()->Put();
    TypePool<std::vector<int>>::Put(TypePool<std::vector<int>>::Get());
    const LogLines lines;
    // This pool's name is already taken, so it is reported and not added. The list below therefore
    // has two entries, not three.
    const Shared<Node> other = SynchronizedIdTypePool<Node>::Get();
    EXPECT_EQ(lines.text.size(), 1u) << "it has the name of the first pool";

    // The reference is used after Clear, so it also relies on the manager staying alive through
    // it.
    auto& manager = CBus::Instance().Get<PoolManager>();
    CBus::Instance().Clear();
    std::vector<std::string> idle;
    for (const auto& [name, pool] : manager.Pools())
        idle.push_back(std::to_string(pool->Count()) + "/" + std::to_string(pool->TotalCount()));
    EXPECT_EQ(idle, (std::vector<std::string>{"1/1", "1/1"}));
}

TEST_F(PoolsOnBus, ScriptsCanListAndEmptyThem) {
    ClassRegistry::Get().Include(DescribePools);
    IdTypePool<Node>::Get()->Put();
    engine::LuaEnvironment scripts;
    scripts.Global()->Set("manager", Value(&CBus::Instance().Get<PoolManager>()));
    // Clear drops the idle object but not the count of objects made, so TotalCount - Count is 1 -
    // 0 for the only pool.
    scripts.DoString(R"(
        local total = 0
        for name, pool in pairs(manager.Pools) do
            assert(pool.Name == name and pool.Count == 1)
            pool:Clear()
            total = total + pool.TotalCount - pool.Count
        end
        assert(total == 1)
        manager:GCCollect(true))");
}

TEST_F(PoolsOnBus, ATypePoolReportsLeaks) {
    const LogLines lines;
    // Nothing is put back, so each Get makes a new string. The 2001st and the 2002nd are reported,
    // which gives two lines.
    for (int i = 0; i < 2002; ++i) TypePool<std::string>::Get();
    ASSERT_EQ(lines.text.size(), 2u);
    EXPECT_NE(lines.text[0].find("分配的2001过多"), std::string::npos) << lines.text[0];
}

TEST(ReferenceCounter, CallsBackWheneverNoHolderIsLeft) {
    const Object a, b;
    int calls = 0;
    ReferenceCounter counter([&] { ++calls; });
    counter.AddRef(a);
    // A holder counts as often as it is added, so three references are held after the next line.
    counter.AddRef(a);
    counter.AddRef(b);
    counter.RemoveRef(a);
    counter.RemoveRef(b);
    EXPECT_EQ(counter.GetRefCount(), 1);
    EXPECT_EQ(calls, 0);
    counter.RemoveRef(a);
    // Removing at zero doesn't go negative unnoticed; it calls back again.
    counter.RemoveRef(a);
    EXPECT_EQ(calls, 2);

    // The counter is destroyed from within its own callback, and it must also bear the further
    // RemoveRef below.
    ReferenceCounter mortal([&] { mortal.Destroy(); });
    mortal.AddRef(a);
    mortal.RemoveRef(a);
    mortal.RemoveRef(a);
}

}  // namespace
}  // namespace rail
