/*
 * Runs an event dispatcher through registering, removing, stopping and reentrant changes, from C++
 * and by script call. Listeners from the fixture append their name to one shared string, so an
 * expected "ab" states both who ran and in what order. Dispatch empties that string first, then
 * returns what the listeners left in it. A listener built again under the same name counts as the
 * same one, which is how tests remove a listener they kept no reference to.
 */
#include "script/events/event_dispatcher.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "script/access/f_ref.h"
#include "script/access/typed_closures.h"
#include "script/describe.h"
#include "script/dynamic/flash_core.h"

namespace rail::as3r {
namespace {

class EventDispatcherTest : public testing::Test {
protected:
    // A listener that records its name, then runs an action.
    Shared<MethodClosure> Listener(const char* name, std::function<void(Event&)> then = {}) {
        // The closure copies the action but only points to the fixture, so it must not be called
        // after the test ends. Its cast is unchecked and relies on receiving an Event.
        return MakeShared<ActionClosure1<Value>>(&owner, name, [=, this](const Value& event) {
            called += name;
            if (then) then(*static_cast<Event*>(event.GetObject()));
        });
    }
    std::string Dispatch() {
        called.clear();
        dispatcher->dispatchEvent("data");
        return called;
    }

    Object owner;
    std::string called;
    Shared<EventDispatcher> dispatcher = MakeShared<EventDispatcher>();
};

TEST_F(EventDispatcherTest, CallsEachListenerOnceInOrder) {
    dispatcher->addEventListener("data",
                                 Listener("a", [&](Event& event) { EXPECT_EQ(event.target, dispatcher.Get()); }));
    dispatcher->addEventListener("data", Listener("b"));
    // A duplicate even though its action differs from the first "a": the action plays no part in
    // the comparison.
    dispatcher->addEventListener("data", Listener("a"));
    dispatcher->addEventListener("other", Listener("c"));
    EXPECT_EQ(Dispatch(), "ab");
    dispatcher->removeEventListener("data", *Listener("a"));
    dispatcher->removeEventListener("data", *Listener("never added"));
    EXPECT_EQ(Dispatch(), "b");
    dispatcher->removeEventListeners("");
    EXPECT_EQ(Dispatch(), "");
    dispatcher->addEventListener("data", Listener("a"));
    EXPECT_EQ(Dispatch(), "a");

    // An event that finds no listener comes back with its target unset.
    Event unheard("unheard");
    dispatcher->dispatchEvent(unheard);
    EXPECT_FALSE(unheard.target.WasSet());
}

// Calling stopImmediatePropagation in "a" does not keep "b" from running. Setting stopFlag in "b"
// does keep "c" out, hence "ab".
TEST_F(EventDispatcherTest, StopsAtTheFlagOnly) {
    dispatcher->addEventListener("data", Listener("a", [](Event& event) { event.stopImmediatePropagation(); }));
    dispatcher->addEventListener("data", Listener("b", [](Event& event) { event.stopFlag = true; }));
    dispatcher->addEventListener("data", Listener("c"));
    EXPECT_EQ(Dispatch(), "ab");
}

TEST_F(EventDispatcherTest, MayChangeWhileItDispatches) {
    const auto add = [&](const char* name) {
        // Captures by value because the name parameter is gone by the time the listener runs.
        return [=, this](Event&) { dispatcher->addEventListener("data", Listener(name)); };
    };
    dispatcher->addEventListener("data", Listener("a", [&](Event&) {
                                     dispatcher->removeEventListener("data", *Listener("a"));
                                     dispatcher->removeEventListener("data", *Listener("b"));
                                     dispatcher->addEventListener("data", Listener("d"));
                                 }));
    dispatcher->addEventListener("data", Listener("b"));
    dispatcher->addEventListener("data", Listener("c"));
    // While "a" runs, the list changes from a, b, c to c, d. The removed "b" is skipped and the
    // new "d" still gets its turn in the same pass.
    EXPECT_EQ(Dispatch(), "acd");
    dispatcher->addEventListener("data", Listener("e", add("f")));
    EXPECT_EQ(Dispatch(), "cde") << "what the last listener adds waits";
    EXPECT_EQ(Dispatch(), "cdef");

    dispatcher->removeEventListeners("data");
    // Drops the fixture's reference in the middle of the pass, yet "y" must still run. The pointer
    // is null afterwards, so no further Dispatch can follow in this test.
    dispatcher->addEventListener("data", Listener("x", [&](Event&) { dispatcher = nullptr; }));
    dispatcher->addEventListener("data", Listener("y"));
    EXPECT_EQ(Dispatch(), "xy") << "a dispatcher may end while it dispatches";
}

TEST_F(EventDispatcherTest, ListenerExceptionsPropagate) {
    dispatcher->addEventListener("data", Listener("a", [](Event&) { throw FormatException("bad data"); }));
    dispatcher->addEventListener("data", Listener("b"));
    EXPECT_THROW(Dispatch(), FormatException);
    EXPECT_EQ(called, "a");
}

TEST_F(EventDispatcherTest, AcceptsAnyScriptFunction) {
    ClassRegistry::Get().Include(DescribeScript);
    using Function = std::function<void(const Value&)>;
    // Boxed once and reused, so that the second add and the later removal are recognised as the
    // same function.
    const Value function = Convert<Function>::Box([&](const Value&) { called += "l"; });
    const Value other = Convert<Function>::Box([&](const Value&) { called += "m"; });
    const auto call = [&](const char* method, const Value& listener) {
        std::vector<Value> arguments = {"data", listener};
        FRef::callProperty(dispatcher, method, arguments);
    };
    call("addEventListener", function);
    call("addEventListener", function);
    call("addEventListener", other);
    EXPECT_EQ(Dispatch(), "lm");
    call("removeEventListener", function);
    EXPECT_EQ(Dispatch(), "m");
    EXPECT_THROW(call("addEventListener", nullptr), NullArgumentException);
}

// An explicit dispatch of "enterFrame" calls nobody; FlashCore::update does. The listener removes
// itself on the first update, so the second one adds no further "f".
TEST_F(EventDispatcherTest, EnterFrameListenersAreCalledByTheCore) {
    const auto listener = Listener("f", [&](Event& event) {
        EXPECT_EQ(event.target, dispatcher.Get());
        dispatcher->removeEventListener("enterFrame", *Listener("f"));
    });
    dispatcher->addEventListener("enterFrame", listener);
    dispatcher->dispatchEvent("enterFrame");
    EXPECT_EQ(called, "");
    FlashCore::update();
    FlashCore::update();
    EXPECT_EQ(called, "f");
}

}  // namespace
}  // namespace rail::as3r
