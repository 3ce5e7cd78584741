#pragma once

#include "engine/math/vector.h"

namespace rail::engine {

// The player's finger for tests: presses, moves and releases, a frame after each.
class PointerScript {
public:
    explicit PointerScript(double secondsPerFrame = 1.0 / 60) : _frame(secondsPerFrame) {}

    PointerScript& Press(Vector2 position);
    PointerScript& Move(Vector2 position);  // in one go
    PointerScript& Release();
    PointerScript& Click(Vector2 position) { return Press(position).Release(); }

private:
    PointerScript& Show();

    double _frame;
};

}  // namespace rail::engine
