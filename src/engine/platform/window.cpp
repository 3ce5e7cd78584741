/*
 * Stores the window's position but takes its size from Screen, so a move also sets the resolution,
 * then passes the rectangle to OutsideCalls.
 */
#include "engine/platform/window.h"

#include "engine/platform/outside_calls.h"
#include "engine/platform/screen.h"

namespace rail::engine {

Window::Edges Window::Rectangle() const {
    const Resolution& size = Screen::Get().resolution;
    return {.left = _left, .top = _top, .right = _left + size.width, .bottom = _top + size.height};
}

void Window::Move(int left, int top, int width, int height) {
    Screen& screen = Screen::Get();
    // Throws for a size that isn't positive, before the position changes.
    screen.SetResolution(width, height, screen.fullScreenMode);
    _left = left;
    _top = top;
    OutsideCalls::Get().Call("window", "move", {left, top, width, height});
}

}  // namespace rail::engine
