#include "engine/platform/platform_classes.h"

#include "base/registry/class_builder.h"
#include "engine/platform/application.h"
#include "engine/platform/clipboard.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/screen.h"
#include "engine/platform/system_info.h"
#include "engine/time/loop.h"
#include "engine/time/service_members.h"

namespace rail::engine {

namespace {

void DescribeApplication(ClassRegistry& classes) {
    classes.AddEnumeration<Platform>("Engine.Platform", {{"Linux", Platform::Linux},
                                                         {"Windows", Platform::Windows},
                                                         {"Android", Platform::Android},
                                                         {"IPhone", Platform::IPhone}});
    classes.AddEnumeration<NetworkReachability>("Engine.NetworkReachability",
                                                {{"None", NetworkReachability::None},
                                                 {"Carrier", NetworkReachability::Carrier},
                                                 {"Local", NetworkReachability::Local}});
    classes.Add<Application>("Engine.Application")
        .StaticProperty("version", readService<&Application::version>)
        .StaticProperty("identifier", readService<&Application::identifier>)
        .StaticProperty("platform", readService<&Application::platform>)
        .StaticProperty("isMobile", callService<&Application::IsMobile>)
        .StaticProperty("isPlaying", callService<&Application::IsPlaying>)
        .StaticProperty("isQuitting", callService<&Application::IsQuitting>)
        .StaticProperty("dataPath", readService<&Application::dataPath>)
        .StaticProperty("streamingAssetsPath", readService<&Application::streamingAssetsPath>)
        .StaticProperty("persistentDataPath", readService<&Application::persistentDataPath>)
        .StaticProperty("temporaryCachePath", readService<&Application::temporaryCachePath>)
        .StaticProperty("launchLink", readService<&Application::launchLink>)
        .StaticProperty("networkReachability", readService<&Application::networkReachability>)
        .StaticProperty("targetFrameRate", readService<&Loop::targetFrameRate>, writeService<&Loop::targetFrameRate>)
        .Static("OpenURL", callService<&Application::OpenUrl>)
        .Static("Quit", callService<&Application::Quit>);
}

void SetResolution(int width, int height, bool isFullScreen, int refreshRate) {
    const FullScreenMode mode = isFullScreen ? FullScreenMode::FullScreenWindow : FullScreenMode::Windowed;
    Screen::Get().SetResolution(width, height, mode, refreshRate);
}

void DescribeScreen(ClassRegistry& classes) {
    classes.AddEnumeration<FullScreenMode>("Engine.FullScreenMode",
                                           {{"ExclusiveFullScreen", FullScreenMode::ExclusiveFullScreen},
                                            {"FullScreenWindow", FullScreenMode::FullScreenWindow},
                                            {"MaximizedWindow", FullScreenMode::MaximizedWindow},
                                            {"Windowed", FullScreenMode::Windowed}});
    classes.Add<Resolution>("Engine.Resolution")
        .Field("width", &Resolution::width)
        .Field("height", &Resolution::height)
        .Field("refreshRate", &Resolution::refreshRate);
    classes.Add<Screen>("Engine.Screen")
        .StaticProperty(
            "width", +[] { return Screen::Get().resolution.width; })
        .StaticProperty(
            "height", +[] { return Screen::Get().resolution.height; })
        .StaticProperty("currentResolution", readService<&Screen::resolution>)
        .StaticProperty("safeArea", readService<&Screen::safeArea>)
        .StaticProperty("sleepTimeout", readService<&Screen::sleepTimeout>, writeService<&Screen::sleepTimeout>)
        .Static("SetResolution", callService<&Screen::SetResolution>, {0})
        .Static("SetResolution", SetResolution, {0});
}

void DescribeSystemInfo(ClassRegistry& classes) {
    classes.AddEnumeration<GraphicsDevice>("Engine.GraphicsDevice", {{"OpenGLES2", GraphicsDevice::OpenGLES2},
                                                                     {"OpenGLES3", GraphicsDevice::OpenGLES3},
                                                                     {"Vulkan", GraphicsDevice::Vulkan},
                                                                     {"Metal", GraphicsDevice::Metal}});
    classes.Add<SystemInfo>("Engine.SystemInfo")
        .StaticProperty("systemMemorySize", readService<&SystemInfo::systemMemorySize>)
        .StaticProperty("deviceUniqueIdentifier", readService<&SystemInfo::deviceUniqueIdentifier>)
        .StaticProperty("deviceModel", readService<&SystemInfo::deviceModel>)
        .StaticProperty("deviceName", readService<&SystemInfo::deviceName>)
        .StaticProperty("graphicsDeviceType", readService<&SystemInfo::graphicsDevice>)
        .StaticProperty("graphicsShaderLevel", readService<&SystemInfo::graphicsShaderLevel>);
}

void DescribePlayerPrefs(ClassRegistry& classes) {
    classes.Add<PlayerPrefs>("Engine.PlayerPrefs")
        .Static("GetInt", callService<&PlayerPrefs::GetInt>, {0})
        .Static("GetFloat", callService<&PlayerPrefs::GetFloat>, {0.0f})
        .Static("GetString", callService<&PlayerPrefs::GetString>, {""})
        .Static("SetInt", callService<&PlayerPrefs::SetInt>)
        .Static("SetFloat", callService<&PlayerPrefs::SetFloat>)
        .Static("SetString", callService<&PlayerPrefs::SetString>)
        .Static("HasKey", callService<&PlayerPrefs::HasKey>)
        .Static("DeleteKey", callService<&PlayerPrefs::DeleteKey>)
        .Static("DeleteAll", callService<&PlayerPrefs::DeleteAll>)
        .Static("Save", callService<&PlayerPrefs::Save>);
}

}  // namespace

void DescribePlatform(ClassRegistry& classes) {
    DescribeApplication(classes);
    DescribeScreen(classes);
    DescribeSystemInfo(classes);
    DescribePlayerPrefs(classes);
    classes.Add<Clipboard>("Engine.Clipboard")
        .StaticProperty("text", readService<&Clipboard::text>, writeService<&Clipboard::text>);
}

}  // namespace rail::engine
