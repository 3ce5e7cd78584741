/*
 * Checks calls that leave the engine: each is recorded with its target, name and values, then
 * answered by the handler provided for that target. NativeBridge and Window make such calls too,
 * without being handed the OutsideCalls or Screen object, so these must be created first in each
 * test.
 */
#include "engine/platform/outside_calls.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/platform/native_bridge.h"
#include "engine/platform/screen.h"
#include "engine/platform/window.h"

namespace rail::engine {
namespace {

TEST(OutsideCalls, AreRecordedAndPassedToTheirHandler) {
    OutsideCalls outside;
    outside.Provide("analytics", [](std::string_view name, std::span<const Value> values) {
        return Value(std::string(name) + std::to_string(values.size()));
    });
    EXPECT_EQ(outside.Call("analytics", "track", {"login", 3}), Value("track2"));
    // Without a handler the answer is null, yet the call is recorded.
    EXPECT_TRUE(outside.Call("shop", "open").IsNull());

    ASSERT_EQ(outside.Calls().size(), 2u);
    EXPECT_EQ(outside.Calls()[0].values, (std::vector<Value>{"login", 3}));
    EXPECT_EQ(outside.Calls()[1].target, "shop");
}

TEST(NativeBridge, ReachesClassesAndTheirObjectsByName) {
    OutsideCalls outside;
    // One handler serves the class and the making of its objects, which arrives as a call of "new"
    // with the arguments of Make.
    outside.Provide("phone.Tools", [](std::string_view method, std::span<const Value> values) -> Value {
        if (method == "new") {
            return MakeShared<NativeObject>(
                "phone.Tools",
                [count = values[0].Integer()](std::string_view, auto) mutable { return Value(++count); });
        }
        if (method == "version") return "7";
        throw MissingKeyException("no method " + std::string(method));
    });
    EXPECT_EQ(NativeBridge::GetClass("phone.Tools")->Call("version"), Value("7"));
    const Shared<NativeObject> first = NativeBridge::Make("phone.Tools", {10});
    const Shared<NativeObject> second = NativeBridge::Make("phone.Tools", {20});
    first->Call("next");
    EXPECT_EQ(first->Call("next"), Value(std::int64_t{12}));
    EXPECT_EQ(second->Call("next"), Value(std::int64_t{21}));

    EXPECT_THROW(NativeBridge::GetClass("phone.Tools")->Call("fly"), MissingKeyException);
    EXPECT_THROW(NativeBridge::Make("phone.Camera"), MissingKeyException);
    // Making an object of a class that nobody provides fails before it is recorded, so "fly" is
    // still the last call.
    EXPECT_EQ(outside.Calls().back().name, "fly") << "a call that fails was made too";
}

TEST(Window, MatchesTheScreenResolution) {
    OutsideCalls outside;
    Screen screen;
    Window window;
    screen.safeArea = {96, 0, 1728, 1080};
    window.Move(40, 30, 1600, 900);
    EXPECT_EQ(window.Rectangle().right, 1640);
    EXPECT_EQ(window.Rectangle().bottom, 930);
    EXPECT_EQ(screen.resolution.height, 900);
    // The safe area shrinks with the resolution, from 1920 by 1080 to 1600 by 900: 96 * 5 / 6 = 80
    // and 1728 * 5 / 6 = 1440.
    EXPECT_EQ(screen.safeArea, (Rect{80, 0, 1440, 900}));
    EXPECT_EQ(outside.Calls().back().values, (std::vector<Value>{40, 30, 1600, 900}));
    EXPECT_THROW(window.Move(0, 0, 0, 900), ArgumentException);
}

}  // namespace
}  // namespace rail::engine
