#include "core/events/event_manager.h"

#include <gtest/gtest.h>

#include <string>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "data/framework/describe_records.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

class Person : public Object {};
class Driver : public Person {};

void DescribePeople(ClassRegistry& classes) {
    classes.Include(DescribeRecords);
    classes.Add<Person>("Test.Person");
    classes.Add<Driver, Person>("Test.Driver");
}

constexpr EventOf<Person*> heal(Enum_Event::OnHeal);
constexpr EventOf<std::int64_t> addCost(Enum_Event::AddBattleCost);
constexpr EventOf<> shuffle(Enum_Event::CardShuffle);

class TestListener : public Object {
public:
    void OnHeal(Person* person) { heard += person == nullptr ? "?" : "heal "; }
    void OnHealTwice(Person*) { heard += "again "; }
    void OnCost(std::int64_t cost) { heard += std::to_string(cost) + " "; }
    void OnStart() { heard += "start "; }
    std::string heard;
};

class EventManagerTest : public testing::Test {
protected:
    EventManagerTest() {
        ClassRegistry::Get().Include(DescribePeople);
        events.Init();
    }
    engine::HeadlessApp app;
    EventManager events;
    TestListener hearer;
};

template <class... A>
constexpr bool canBroadcastCost =
    requires(EventManager& events, A... arguments) { events.Broadcast(addCost, arguments...); };
static_assert(canBroadcastCost<int> && !canBroadcastCost<> && !canBroadcastCost<int, int> &&
              !canBroadcastCost<Person*>);

template <class Method>
constexpr bool canHearCost = requires(EventManager& events, TestListener& hearer, Method method) {
    events.AddListener(addCost, hearer, method);
};
static_assert(canHearCost<void (TestListener::*)(std::int64_t)> && !canHearCost<void (TestListener::*)(std::int32_t)> &&
              !canHearCost<void (TestListener::*)()>);

TEST_F(EventManagerTest, CallsListenersInTheOrderTheyJoined) {
    Driver driver;
    events.AddListener(heal, hearer, &TestListener::OnHeal);
    events.AddListener(heal, hearer, &TestListener::OnHealTwice);
    events.AddListener(heal, hearer, &TestListener::OnHeal);
    events.Broadcast(heal, &driver);  // its listeners accept any person
    EXPECT_EQ(hearer.heard, "heal again heal ");

    hearer.heard.clear();
    events.RemoveListener(heal, hearer, &TestListener::OnHeal);
    events.Broadcast(heal, &driver);
    EXPECT_EQ(hearer.heard, "heal again ") << "the last of two equal ones went";
}

TEST_F(EventManagerTest, RefusesASecondDeclarationOfAnEvent) {
    constexpr EventOf<> redeclared(Enum_Event::AddBattleCost);
    events.AddListener(addCost, hearer, &TestListener::OnCost);
    try {
        events.AddListener(redeclared, hearer, &TestListener::OnStart);
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(),
                  "尝试为事件AddBattleCost添加不同类型的委托，当前事件所对应的委托是Action(int64)"
                  "，要添加的委托类型为Action()");
    }
    EXPECT_THROW(events.RemoveListener(redeclared, hearer, &TestListener::OnStart), Exception);
    EXPECT_THROW(events.RemoveListener(heal, hearer, &TestListener::OnHeal), Exception);
    EXPECT_THROW(events.Broadcast(redeclared), Exception);
    events.Broadcast(addCost, 7);  // converts to 64 bits
    EXPECT_EQ(hearer.heard, "7 ");

    events.RemoveListener(addCost, hearer, &TestListener::OnCost);
    events.AddListener(redeclared, hearer, &TestListener::OnStart);
}

TEST_F(EventManagerTest, ScriptsBroadcastValuesOfTheListenersTypes) {
    events.AddListener(addCost, hearer, &TestListener::OnCost);
    const auto send = [&](std::vector<Value> values) { events.BroadcastValues(Enum_Event::AddBattleCost, values); };
    send({5});
    EXPECT_EQ(hearer.heard, "5 ") << "an int becomes the long that they want";
    EXPECT_THROW(send({"five"}), Exception);
    EXPECT_THROW(send({}), Exception);
    events.BroadcastValues(Enum_Event::CloseLoading, {});
    EXPECT_EQ(hearer.heard, "5 ");

    Driver driver;
    events.AddListener(heal, hearer, &TestListener::OnHeal);
    events.BroadcastValues(heal.id, std::vector<Value>{&driver});
    EXPECT_THROW(events.BroadcastValues(heal.id, std::vector<Value>{Value()}), Exception);
    EXPECT_EQ(hearer.heard, "5 heal ");
}

TEST_F(EventManagerTest, ScriptsMayUseIdsThatHaveNoName) {
    for (const int id : {-1, 500, 1001, 1 << 30}) {
        const EventOf<> event(static_cast<Enum_Event>(id));
        events.AddListener(event, hearer, &TestListener::OnStart);
        events.BroadcastValues(event.id, {});
        events.RemoveListener(event, hearer, &TestListener::OnStart);
        EXPECT_FALSE(events.HasListener(event.id));
    }
    EXPECT_EQ(hearer.heard, "start start start start ");
}

TEST_F(EventManagerTest, AfterAClearListenersCanStillBeRemoved) {
    constexpr EventOf<> unnamed(static_cast<Enum_Event>(-1));
    for (const EventOf<>& event : {shuffle, unnamed}) events.AddListener(event, hearer, &TestListener::OnStart);
    events.Clear();
    events.Broadcast(shuffle);
    for (const EventOf<>& event : {shuffle, unnamed}) events.RemoveListener(event, hearer, &TestListener::OnStart);
    EXPECT_EQ(hearer.heard, "");
    EXPECT_THROW(events.RemoveListener(heal, hearer, &TestListener::OnHeal), Exception) << "nobody listened to it";
}

class Quitter : public Object {
public:
    explicit Quitter(EventManager& bus, TestListener& other) : _bus(bus), _other(other) {}
    void OnStart() {
        _bus.RemoveListener(shuffle, _other, &TestListener::OnStart);
        _bus.AddListener(shuffle, _other, &TestListener::OnStart);
        _bus.AddListener(shuffle, _other, &TestListener::OnStart);
    }

private:
    EventManager& _bus;
    TestListener& _other;
};

TEST_F(EventManagerTest, ChangesDuringABroadcastCountFromTheNextOne) {
    Quitter quitter(events, hearer);
    events.AddListener(shuffle, quitter, &Quitter::OnStart);
    events.AddListener(shuffle, hearer, &TestListener::OnStart);
    events.Broadcast(shuffle);
    EXPECT_EQ(hearer.heard, "start ");
    events.RemoveListener(shuffle, quitter, &Quitter::OnStart);
    events.Broadcast(shuffle);
    EXPECT_EQ(hearer.heard, "start start start ");
}

}  // namespace
}  // namespace rail
