#pragma once

namespace rail {

// Keeps the desktop window's width and height in proportion.
class WindowRatioAdjustHelper {
public:
    static void Stop() {}
    static void SetRatio([[maybe_unused]] float value) {}
    static void Run() {}
};

}  // namespace rail
