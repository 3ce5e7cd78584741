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

class Hearer : public Object {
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
    Hearer hearer;
};

TEST_F(EventManagerTest, CallsListenersInTheOrderTheyJoined) {
    Driver driver;
    events.AddListener(Enum_Event::OnHeal, hearer, &Hearer::OnHeal);
    events.AddListener(Enum_Event::OnHeal, hearer, &Hearer::OnHealTwice);
    events.AddListener(Enum_Event::OnHeal, hearer, &Hearer::OnHeal);
    events.Broadcast(Enum_Event::OnHeal, &driver);  // its listeners take any person
    EXPECT_EQ(hearer.heard, "heal again heal ");

    hearer.heard.clear();
    events.RemoveListener(Enum_Event::OnHeal, hearer, &Hearer::OnHeal);
    events.Broadcast(Enum_Event::OnHeal, &driver);
    EXPECT_EQ(hearer.heard, "heal again ") << "the last of two equal ones went";
}

TEST_F(EventManagerTest, RefusesOtherArgumentTypes) {
    events.AddListener(Enum_Event::AddBattleCost, hearer, &Hearer::OnCost);
    try {
        events.AddListener(Enum_Event::AddBattleCost, hearer, &Hearer::OnStart);
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(),
                  "尝试为事件AddBattleCost添加不同类型的委托，当前事件所对应的委托是Action(int64)"
                  "，要添加的委托类型为Action()");
    }
    EXPECT_THROW(events.RemoveListener(Enum_Event::AddBattleCost, hearer, &Hearer::OnStart), Exception);
    EXPECT_THROW(events.RemoveListener(Enum_Event::OnHeal, hearer, &Hearer::OnHeal), Exception);
    EXPECT_THROW(events.Broadcast(Enum_Event::AddBattleCost, 5), Exception) << "an int is no long";
    events.Broadcast(Enum_Event::AddBattleCost, std::int64_t{7});
    EXPECT_EQ(hearer.heard, "7 ");

    events.RemoveListener(Enum_Event::AddBattleCost, hearer, &Hearer::OnCost);
    events.AddListener(Enum_Event::AddBattleCost, hearer, &Hearer::OnStart);
}

TEST_F(EventManagerTest, ScriptsBroadcastValuesOfTheListenersTypes) {
    events.AddListener(Enum_Event::AddBattleCost, hearer, &Hearer::OnCost);
    const auto send = [&](std::vector<Value> values) { events.BroadcastValues(Enum_Event::AddBattleCost, values); };
    send({5});
    EXPECT_EQ(hearer.heard, "5 ") << "an int becomes the long that they want";
    EXPECT_THROW(send({"five"}), Exception);
    EXPECT_THROW(send({}), Exception);
    events.BroadcastValues(Enum_Event::CloseLoading, {});
    EXPECT_EQ(hearer.heard, "5 ");
}

class Quitter : public Object {
public:
    explicit Quitter(EventManager& bus, Hearer& other) : _bus(bus), _other(other) {}
    void OnStart() {
        _bus.RemoveListener(Enum_Event::CardShuffle, _other, &Hearer::OnStart);
        _bus.AddListener(Enum_Event::CardShuffle, _other, &Hearer::OnStart);
        _bus.AddListener(Enum_Event::CardShuffle, _other, &Hearer::OnStart);
    }

private:
    EventManager& _bus;
    Hearer& _other;
};

TEST_F(EventManagerTest, ChangesDuringABroadcastCountFromTheNextOne) {
    Quitter quitter(events, hearer);
    events.AddListener(Enum_Event::CardShuffle, quitter, &Quitter::OnStart);
    events.AddListener(Enum_Event::CardShuffle, hearer, &Hearer::OnStart);
    events.Broadcast(Enum_Event::CardShuffle);
    EXPECT_EQ(hearer.heard, "start ");
    events.RemoveListener(Enum_Event::CardShuffle, quitter, &Quitter::OnStart);
    events.Broadcast(Enum_Event::CardShuffle);
    EXPECT_EQ(hearer.heard, "start start start ");
}

}  // namespace
}  // namespace rail
