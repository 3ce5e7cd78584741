#pragma once

#include <cstdint>

#include "engine/math/rect.h"
#include "engine/time/service.h"

namespace rail::engine {

struct Resolution {
    int width = 0, height = 0;
    int refreshRate = 0;  // in Hz
};

enum class FullScreenMode : std::uint8_t { ExclusiveFullScreen, FullScreenWindow, MaximizedWindow, Windowed };

// The screen size in pixels. Without a display it is whatever is set here.
class Screen : public Service<Screen> {
public:
    static constexpr int neverSleep = -1;
    static constexpr int sleepAsTheSystemDoes = -2;

    // A refresh rate of 0 keeps the current one.
    void SetResolution(int width, int height, FullScreenMode mode, int refreshRate = 0);

    Resolution resolution{.width = 1920, .height = 1080, .refreshRate = 60};
    Rect safeArea{0, 0, 1920, 1080};  // excludes notches and rounded corners
    FullScreenMode fullScreenMode = FullScreenMode::FullScreenWindow;
    int sleepTimeout = sleepAsTheSystemDoes;
};

}  // namespace rail::engine
