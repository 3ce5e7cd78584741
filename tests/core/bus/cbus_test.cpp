/*
 * Checks how the bus treats its registered managers and factories when scenes change. Clerk
 * managers write their life cycle calls into one shared string, and TakeEvents returns and empties
 * it, so each check sees the calls since the last one. The bus is a single shared instance, which
 * the fixture destroys after each test.
 */
#include "core/bus/cbus.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "data/framework/factory_base.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

std::string lifeCycleCalls;

class Clerk : public ManagerBase {
public:
    explicit Clerk(char givenSign) : sign(givenSign) {}
    void InitParams() override { lifeCycleCalls += std::string("init ") + sign + " "; }
    void Clear() override {
        ManagerBase::Clear();
        lifeCycleCalls += std::string("clear ") + sign + " ";
    }
    void Destroy() override {
        ManagerBase::Destroy();
        lifeCycleCalls += std::string("destroy ") + sign + " ";
    }
    char sign;
};

class BusTest : public testing::Test {
protected:
    using enum Enum_System::OperationType;
    // The previous test's cleanup has also written its calls here.
    BusTest() { lifeCycleCalls.clear(); }
    ~BusTest() override {
        // A test may leave the bus between Clear and InitParams; starting it first ends that state
        // before it is destroyed.
        bus.InitParams();
        bus.Destroy();
    }
    static std::string TakeEvents() { return std::exchange(lifeCycleCalls, ""); }

    engine::HeadlessApp app;
    CBus& bus = CBus::Instance();
};

TEST_F(BusTest, ASceneChangeAppliesEachEntrysOperationOnce) {
    bus.RegManager("Keeper", Make<Clerk>('k'), None);
    bus.RegManager("Cleaner", Make<Clerk>('c'), Clear);
    bus.RegManager("Guest", Make<Clerk>('g'), Destroy);
    bus.RegFactory("A", Make<FactoryBase>(), Clear);
    bus.RegFactory("B", Make<FactoryBase>(), Destroy);
    bus.Clear();
    // None leaves the keeper alone, Clear keeps the cleaner registered, and Destroy clears the
    // guest, destroys it and drops its entry.
    EXPECT_EQ(TakeEvents(), "clear c clear g destroy g ");
    EXPECT_EQ(bus.FindManager("Guest"), nullptr);
    EXPECT_EQ(bus.factoryNameList(), std::vector<std::string>{"A"});

    bus.RegManager("Late", Make<Clerk>('l'), Destroy);
    // The scene change is already done, so a second Clear must spare what was registered for the
    // next scene.
    bus.Clear();
    EXPECT_EQ(TakeEvents(), "") << "until the next scene has started";
    bus.InitParams();
    EXPECT_EQ(TakeEvents(), "init k init c init l ");
}

TEST_F(BusTest, RegisteringANameAgainKeepsItsPosition) {
    bus.RegManager("One", Make<Clerk>('1'));
    bus.RegManager("Two", Make<Clerk>('2'));
    bus.RegManager("One", Make<Clerk>('3'));
    bus.RegFactory("A", Make<FactoryBase>());
    bus.RegFactory("B", Make<FactoryBase>());
    bus.RegFactory("A", Make<FactoryBase>());
    bus.InitParams();
    // Clerk 3 replaces clerk 1 but is still started before clerk 2.
    EXPECT_EQ(TakeEvents(), "init 3 init 2 ");
    EXPECT_EQ(bus.factoryNameList(), (std::vector<std::string>{"A", "B"}));
}

TEST_F(BusTest, ErrorNamesTheUnregisteredEntry) {
    try {
        bus.GetManager("Nobody");
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "未注册的管理器：Nobody");
    }
    EXPECT_THROW(bus.GetFactory("Nobody"), MissingKeyException);
    // Find returns null for an unknown name where Get throws.
    EXPECT_EQ(bus.FindFactory("Nobody"), nullptr);
    EXPECT_EQ(bus.GetCA(12300001), nullptr);
}

}  // namespace
}  // namespace rail
