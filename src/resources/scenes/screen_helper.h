/*
 * Passes resolution requests to the engine's screen; both methods have the same effect, because
 * SetResolution only forwards its arguments to TrySetResolution.
 */
#pragma once

#include "engine/platform/screen.h"

namespace rail {

class ScreenHelper {
public:
    static void TrySetResolution(int width, int height, bool isFullScreen, int preferredRefreshRate) {
        using Mode = engine::FullScreenMode;
        // Full screen here means FullScreenWindow; nothing is returned to tell the caller the
        // outcome.
        engine::Screen::Get().SetResolution(width, height, isFullScreen ? Mode::FullScreenWindow : Mode::Windowed,
                                            preferredRefreshRate);
    }
    static void SetResolution(int width, int height, bool isFullScreen, int preferredRefreshRate) {
        TrySetResolution(width, height, isFullScreen, preferredRefreshRate);
    }
};

}  // namespace rail
