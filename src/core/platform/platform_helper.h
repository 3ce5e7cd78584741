#pragma once

#include <string_view>

namespace rail {

namespace engine {
enum class FullScreenMode : unsigned char;
}

// The current platform and screen size. Also exposed to scripts as `PlatformLuaface`.
class PlatformHelper {
public:
    static bool IsPC();
    static void SetScreenResolution(int width, int height, bool fullscreen);
    static void SetScreenResolutionWithFullScreenMode(int width, int height, engine::FullScreenMode mode);
};

class PlatformSetting {
public:
    static bool IsCurStandalone() { return PlatformHelper::IsPC(); }
    static bool IsCurStandaloneWin();
    static bool IsCurAndroidNotEditor();
    static bool IsCurIPhoneNotEditor();
    // Always false: there is no editor.
    static bool IsCurEditor() { return false; }
    static bool IsCurEditorWin() { return false; }
};

class ApplicationHelper {
public:
    static void OpenUrl(std::string_view url);
};

}  // namespace rail
