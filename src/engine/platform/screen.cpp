/*
 * Changes the resolution, safe area and mode together, after checking the size so that a bad one
 * changes nothing. The safe area is scaled from the old resolution, so it must be computed before
 * the new size is stored.
 */
#include "engine/platform/screen.h"

#include <string>

#include "base/error/exception.h"

namespace rail::engine {

void Screen::SetResolution(int width, int height, FullScreenMode mode, int refreshRate) {
    if (width <= 0 || height <= 0) {
        throw ArgumentException("a screen can't have " + std::to_string(width) + " x " + std::to_string(height) +
                                " pixels");
    }
    // Scale the safe area, since the notch doesn't move when the resolution changes.
    const auto scaled = [](float length, int from, int to) {
        return length * static_cast<float>(to) / static_cast<float>(from);
    };
    // From 1920 to 1280 pixels wide, an x of 96 becomes 96 * 1280 / 1920 = 64.
    safeArea = {.x = scaled(safeArea.x, resolution.width, width),
                .y = scaled(safeArea.y, resolution.height, height),
                .width = scaled(safeArea.width, resolution.width, width),
                .height = scaled(safeArea.height, resolution.height, height)};
    resolution.width = width;
    resolution.height = height;
    if (refreshRate > 0) resolution.refreshRate = refreshRate;
    fullScreenMode = mode;
}

}  // namespace rail::engine
