/*
 * Checks what the platform helpers report for a simulated device. Each test creates a headless app
 * and then changes the engine's global objects (application, system information, screen, native
 * bridge), which the helpers read when they are called. No real device or native library is
 * involved: the native helper class is a lambda that answers by method name.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/platform/device_helper.h"
#include "core/platform/platform_helper.h"
#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "engine/platform/native_bridge.h"
#include "engine/platform/screen.h"
#include "engine/platform/system_info.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

using engine::Platform;

TEST(PlatformHelpers, IdentifyThePlatform) {
    const engine::HeadlessApp app;
    struct Case {
        Platform platform;
        const char* model;
        bool isPC, isIPhone, isIPad;
    };
    // The model name counts on the iPhone platform alone: Linux with the model "iPhone" is still a
    // PC, and an Android "iPhone clone" is neither phone nor pad. An empty model on the iPhone
    // platform is neither as well.
    constexpr Case cases[] = {
        {Platform::Linux, "iPhone", true, false, false},      {Platform::Android, "iPhone clone", false, false, false},
        {Platform::IPhone, "iPhone15,2", false, true, false}, {Platform::IPhone, "iPad8,1", false, false, true},
        {Platform::IPhone, "", false, false, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.model);
        engine::Application::Get().platform = c.platform;
        engine::SystemInfo::Get().deviceModel = c.model;
        EXPECT_EQ(PlatformHelper::IsPC(), c.isPC);
        // Compares two ways to ask the same question, so it needs no column in the table.
        EXPECT_EQ(GameSetting::Instance().platform() == "Android", PlatformSetting::IsCurAndroidNotEditor());
        EXPECT_EQ(GameSetting::Instance().platform().View().starts_with("Standalone"), c.isPC);
        EXPECT_EQ(DeviceHelper::IsIPhone(), c.isIPhone);
        EXPECT_EQ(DeviceHelper::IsIPad(), c.isIPad);
        EXPECT_EQ(DeviceHelper::IsIPhoneOrIPad(), c.isIPhone || c.isIPad);
    }
}

TEST(PlatformHelpers, SetTheResolution) {
    const engine::HeadlessApp app;
    PlatformHelper::SetScreenResolution(1280, 720, false);
    EXPECT_EQ(engine::Screen::Get().resolution.height, 720);
    EXPECT_EQ(engine::Screen::Get().fullScreenMode, engine::FullScreenMode::Windowed);
}

TEST(PlatformHelpers, MemoryComesFromTheNativeHelper) {
    const engine::HeadlessApp app;
    // Nobody has provided the native class yet, so the call throws instead of returning zero.
    EXPECT_THROW(DeviceUtils::GetTotalMemory(), MissingKeyException);
    engine::OutsideCalls::Get().Provide("com.tolvan.tools.GameTools",
                                        [](std::string_view name, std::span<const Value>) {
                                            // The total is beyond the range of 32 bits, so it must
                                            // pass through the bridge as a 64-bit integer. The
                                            // available memory is a plain int and must be accepted
                                            // too.
                                            return name == "getTotalMemory"   ? Value(std::int64_t{8'000'000'000})
                                                   : name == "getAvailMemory" ? Value(5)
                                                                              : Value();
                                        });
    EXPECT_EQ(DeviceUtils::GetTotalMemory(), 8'000'000'000);
    EXPECT_EQ(DeviceUtils::GetAndroidAvailMemory(), 5);
}

}  // namespace
}  // namespace rail
