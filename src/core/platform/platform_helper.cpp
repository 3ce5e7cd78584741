/*
 * Reads the platform from the engine's application object and changes the screen resolution. A new
 * resolution also sets the ratio that the desktop window is then held to.
 */
#include "core/platform/platform_helper.h"

#include "core/platform/window_ratio.h"
#include "engine/platform/application.h"
#include "engine/platform/screen.h"

namespace rail {

using engine::Application;
using engine::FullScreenMode;
using engine::Platform;

// Whatever isn't mobile counts as a PC, so `IsCurStandalone` is also true on desktop systems for
// which `IsCurStandaloneWin` is false.
bool PlatformHelper::IsPC() { return !Application::Get().IsMobile(); }

void PlatformHelper::SetScreenResolution(int width, int height, bool fullscreen) {
    SetScreenResolutionWithFullScreenMode(width, height,
                                          fullscreen ? FullScreenMode::FullScreenWindow : FullScreenMode::Windowed);
}

void PlatformHelper::SetScreenResolutionWithFullScreenMode(int width, int height, FullScreenMode mode) {
    // The ratio keeper pauses during the change, so that its `Update` can't pull the window back
    // to the old shape. `Run` below switches it on even if it was stopped before.
    WindowRatioAdjustHelper::Stop();
    // Without the casts, integer division would turn 1280 / 720 into 1 instead of about 1.78.
    WindowRatioAdjustHelper::SetRatio(static_cast<float>(width) / static_cast<float>(height));
    engine::Screen::Get().SetResolution(width, height, mode);
    WindowRatioAdjustHelper::Run();
}

bool PlatformSetting::IsCurStandaloneWin() { return Application::Get().platform == Platform::Windows; }
bool PlatformSetting::IsCurAndroidNotEditor() { return Application::Get().platform == Platform::Android; }
bool PlatformSetting::IsCurIPhoneNotEditor() { return Application::Get().platform == Platform::IPhone; }

void ApplicationHelper::OpenUrl(std::string_view url) { Application::Get().OpenUrl(url); }

}  // namespace rail
