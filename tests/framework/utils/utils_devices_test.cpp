#include "framework/utils/utils_devices.h"

#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "engine/platform/native_bridge.h"
#include "engine/platform/system_info.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

TEST(UtilsDevices, AsksTheDeviceOnlyWhenAllowed) {
    engine::HeadlessApp app;
    engine::Application::Get().platform = engine::Platform::Android;
    engine::SystemInfo::Get().deviceModel = "Phone 3";
    UtilsDevices::SetEnable(true);
    EXPECT_EQ(UtilsDevices::GetRunningMemoryRestSize(), 0) << "a phone without the tools";
    UtilsDevices::SetEnable(false);
    int questions = 0;
    engine::OutsideCalls::Get().Provide(
        "com.tolvan.tools.GameTools", [&](std::string_view method, std::span<const Value>) -> Value {
            ++questions;
            return method == "getTotalMemory" ? std::int64_t{4} << 30 : std::int64_t{3} << 29;
        });

    EXPECT_EQ(UtilsDevices::GetDeviceModel(), "UnKnown");
    EXPECT_EQ(UtilsDevices::GetIpAddress(), "UnKnown");
    EXPECT_EQ(UtilsDevices::GetRunningMemoryTotalSize(), 0);
    EXPECT_EQ(questions, 0);

    UtilsDevices::SetEnable(true);
    EXPECT_EQ(UtilsDevices::GetDeviceModel(), "Phone 3");
    EXPECT_EQ(UtilsDevices::GetRunningMemoryTotalSize(), 4'294'967'296);
    EXPECT_EQ(UtilsDevices::GetRunningMemoryRestSize(), 1'610'612'736);
    UtilsDevices::SetEnable(false);
}

TEST(UtilsPlatform, NamesBuildTargets) {
    EXPECT_EQ(UtilsPlatform::ConvertToBuildTarget(PlatformType::StandaloneWindows64), "Pc64");
    try {
        UtilsPlatform::ConvertToBuildTarget(PlatformType::Harmony);
        FAIL();
    } catch (const UnknownPlatformTypeException& error) {
        EXPECT_EQ(error.Message(), "Unknown Platform Type!(Platform:Harmony)");
    }
}

}  // namespace
}  // namespace rail
