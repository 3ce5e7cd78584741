#pragma once

#include "engine/math/vector.h"

namespace rail::engine {

// Simulates pointer input in tests, running one frame after each press, move or release.
class PointerScript {
public:
    explicit PointerScript(double secondsPerFrame = 1.0 / 60) : _frame(secondsPerFrame) {}

    PointerScript& Press(Vector2 position);
    PointerScript& Move(Vector2 position);  // in a single frame
    PointerScript& Release();
    PointerScript& Click(Vector2 position) { return Press(position).Release(); }

private:
    PointerScript& Show();

    double _frame;
};

}  // namespace rail::engine
