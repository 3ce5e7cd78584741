#pragma once

#include <string_view>

namespace rail {

namespace engine {
enum class FullScreenMode : unsigned char;
}

// Which kind of machine the game runs on, and the size of its picture there. Scripts know this class as
// `PlatformLuaface` too.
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
    // The game has no editor to run in.
    static bool IsCurEditor() { return false; }
    static bool IsCurEditorWin() { return false; }
};

class ApplicationHelper {
public:
    static void OpenUrl(std::string_view url);
};

}  // namespace rail
