/*
 * Uses the engine as a script does, through class, method and field names in the registry. The
 * classes must be included before the first call, and the effect is read back from the running
 * engine.
 */
#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "engine/describe.h"
#include "engine/platform/screen.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(PlatformClasses, OfferTheRunningEngineToScripts) {
    const HeadlessApp app;
    ClassRegistry::Get().Include(DescribeEngine);
    const auto call = [](std::string_view type, std::string_view method, std::vector<Value> arguments) {
        // No object is passed, because these methods belong to the class itself.
        return ClassRegistry::Get().Get(type).Call(nullptr, method, arguments);
    };
    call("PlayerPrefs", "SetInt", {"music", 3});
    EXPECT_EQ(call("PlayerPrefs", "GetInt", {"music"}), Value(3));

    struct Case {
        std::vector<Value> arguments;
        FullScreenMode mode;
    };
    // The third argument may be a truth value, a number or a name. The type matters: false means a
    // window, while the number 0 means exclusive full screen.
    const Case cases[] = {
        {.arguments = {1280, 720, false}, .mode = FullScreenMode::Windowed},
        {.arguments = {1280, 720, true, 60}, .mode = FullScreenMode::FullScreenWindow},
        {.arguments = {1280, 720, 0}, .mode = FullScreenMode::ExclusiveFullScreen},
        {.arguments = {1280, 720, "MaximizedWindow"}, .mode = FullScreenMode::MaximizedWindow},
    };
    for (const Case& c : cases) {
        call("Engine.Screen", "SetResolution", c.arguments);
        EXPECT_EQ(Screen::Get().fullScreenMode, c.mode);
    }
    // Found without the "Engine." prefix as well, and already up to date though no frame has run.
    EXPECT_EQ(ClassRegistry::Get().Get("Screen").FindField("width")->Get(nullptr), Value(1280));
}

}  // namespace
}  // namespace rail::engine
