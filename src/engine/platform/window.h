#pragma once

#include "engine/time/service.h"

namespace rail::engine {

// The game's desktop window, in desktop pixels. Its size is the screen resolution.
class Window : public Service<Window> {
public:
    struct Edges {
        int left = 0, top = 0, right = 0, bottom = 0;
    };

    Edges Rectangle() const;
    void Move(int left, int top, int width, int height);

    bool isActive = true;

private:
    int _left = 0, _top = 0;
};

}  // namespace rail::engine
