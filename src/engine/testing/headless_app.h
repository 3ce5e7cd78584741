#pragma once

#include "engine/engine.h"

namespace rail::engine {

// The same engine loop without window, sound or sleep, driven by hand.
class HeadlessApp {
public:
    HeadlessApp();

    void Frame(double seconds = 1.0 / 60);
    void Frames(int count, double seconds = 1.0 / 60);
    void Step();

private:
    Engine _engine;
};

}  // namespace rail::engine
