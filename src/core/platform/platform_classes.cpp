/*
 * Publishes the platform classes to scripts by adding each one to the registry with its script
 * names. Those names are strings, independent of the C++ ones, so scripts rely on the spelling
 * used here. Some functions are registered under several names and behave alike under each.
 */
#include "core/platform/platform_classes.h"

#include "base/registry/class_builder.h"
#include "core/platform/device_helper.h"
#include "core/platform/platform_helper.h"
#include "core/platform/window_ratio.h"

namespace rail {

namespace {

// Empty classes that only provide names for scripts.
class PlatformLuaface {};
class URLHandler {};

}  // namespace

void DescribePlatform(ClassRegistry& classes) {
    classes.Add<PlatformHelper>("PlatformHelper")
        .Static("IsPC", &PlatformHelper::IsPC)
        .Static("SetScreenResolution", &PlatformHelper::SetScreenResolution)
        .Static("SetScreenResolutionWithFullScreenMode", &PlatformHelper::SetScreenResolutionWithFullScreenMode);
    using S = PlatformSetting;
    // The two editor queries return a constant false, but they stay registered so that scripts can
    // still call them.
    classes.Add<S>("PlatformSetting")
        .Static("IsCurStandalone", &S::IsCurStandalone)
        .Static("IsCurStandaloneWin", &S::IsCurStandaloneWin)
        .Static("IsCurAndroidNotEditor", &S::IsCurAndroidNotEditor)
        .Static("IsCurIPhoneNotEditor", &S::IsCurIPhoneNotEditor)
        .Static("IsCurEditor", &S::IsCurEditor)
        .Static("IsCurEditorWin", &S::IsCurEditorWin);
    // A second name for `PlatformHelper` and part of `PlatformSetting`. `IsEditor`, for example,
    // runs `IsCurEditor`, so a change to that function shows in both classes.
    classes.Add<PlatformLuaface>("PlatformLuaface")
        .Static("IsEditor", &PlatformSetting::IsCurEditor)
        .Static("IsAndroid", &PlatformSetting::IsCurAndroidNotEditor)
        .Static("IsIPhone", &PlatformSetting::IsCurIPhoneNotEditor)
        .Static("IsPC", &PlatformHelper::IsPC)
        .Static("SetScreenResolution", &PlatformHelper::SetScreenResolution)
        .Static("SetScreenResolutionWithFullScreenMode", &PlatformHelper::SetScreenResolutionWithFullScreenMode);
    // Unlike the other classes here, this one is added with a base class, and its members need an
    // object. `Ratio` is given only its getter; scripts change the value through `SetRatio`, which
    // also stores it.
    classes.Add<WindowRatioAdjustComp, engine::Behaviour>("WindowRatioAdjustComp")
        .Property("Ratio", &WindowRatioAdjustComp::Ratio)
        .Method("Run", &WindowRatioAdjustComp::Run)
        .Method("Stop", &WindowRatioAdjustComp::Stop)
        .Method("IsRunning", &WindowRatioAdjustComp::IsRunning)
        .Method("SetRatio", &WindowRatioAdjustComp::SetRatio);
    // Scripts may call these on phones too, where `GetInstance` returns null and the others do
    // nothing.
    classes.Add<WindowRatioAdjustHelper>("WindowRatioAdjustHelper")
        .Static("GetInstance", &WindowRatioAdjustHelper::GetInstance)
        .Static("Run", &WindowRatioAdjustHelper::Run)
        .Static("Stop", &WindowRatioAdjustHelper::Stop)
        .Static("SetRatio", &WindowRatioAdjustHelper::SetRatio);
    classes.Add<DeviceHelper>("DeviceHelper")
        .Static("GetDeviceUniqueIdentifier", &DeviceHelper::GetDeviceUniqueIdentifier)
        .Static("GetDeviceModel", &DeviceHelper::GetDeviceModel)
        .Static("IsIPhone", &DeviceHelper::IsIPhone)
        .Static("IsIPad", &DeviceHelper::IsIPad)
        .Static("IsIPhoneOrIPad", &DeviceHelper::IsIPhoneOrIPad);
    // The Android names forward to the plain ones, so both names of a pair make the same native
    // query.
    classes.Add<DeviceUtils>("DeviceUtils")
        .Static("GetTotalMemory", &DeviceUtils::GetTotalMemory)
        .Static("GetAndroidTotalMemory", &DeviceUtils::GetAndroidTotalMemory)
        .Static("GetAvailMemory", &DeviceUtils::GetAvailMemory)
        .Static("GetAndroidAvailMemory", &DeviceUtils::GetAndroidAvailMemory);
    classes.Add<ApplicationHelper>("ApplicationHelper").Static("OpenUrl", &ApplicationHelper::OpenUrl);
    // The spelling differs: `URLHandler.OpenURL` and `ApplicationHelper.OpenUrl` reach the same
    // function.
    classes.Add<URLHandler>("URLHandler").Static("OpenURL", &ApplicationHelper::OpenUrl);
}

}  // namespace rail
