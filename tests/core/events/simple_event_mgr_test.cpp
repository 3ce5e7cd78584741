#include "core/events/simple_event_mgr.h"

#include <gtest/gtest.h>

#include "base/registry/convert.h"

namespace rail {
namespace {

TEST(SimpleEvents, ListenerChangesApplyDuringTheDispatch) {
    SimpleEventMgr events;
    std::string story;
    const auto teller = [&](char sign, std::function<void()> act = {}) {
        const std::function<void(Value)> tell = [&story, sign, act](const Value& args) {
            story += sign + args.Text().Str();
            if (act) act();
        };
        return Shared<Callable>(static_cast<Callable*>(Convert<std::function<void(Value)>>::Box(tell).GetObject()));
    };
    const auto told = [&] {
        events.Dispatch("bell", "!");
        return std::exchange(story, "");
    };
    EXPECT_EQ(told(), "");
    const Shared<Callable> a = teller('a'), late = teller('l');
    Shared<Callable> once;
    once = teller('o', [&] { events.RemoveListener("bell", once); });
    events.AddListener("bell", a);
    events.AddListener("bell", a);
    EXPECT_EQ(told(), "a!a!");
    events.RemoveListener("bell", a);
    events.AddListener("bell", once);
    events.AddListener("bell", late);
    EXPECT_EQ(told(), "a!o!") << "the one behind misses its turn";
    EXPECT_EQ(told(), "a!l!");
    events.AddListener("bell", teller('n', [&] { events.AddListener("bell", a); }));
    EXPECT_EQ(told(), "a!l!n!a!") << "a new one is heard at once";
}

}  // namespace
}  // namespace rail
