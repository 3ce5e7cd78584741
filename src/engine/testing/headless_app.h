#pragma once

#include "engine/engine.h"
#include "engine/testing/temp_folder.h"

namespace rail::engine {

// The real engine loop without window, sound or sleeping, stepped manually. Its files are deleted with it.
class HeadlessApp {
public:
    HeadlessApp();

    void Frame(double seconds = 1.0 / 60);
    void Frames(int count, double seconds = 1.0 / 60);
    void Step();

private:
    TempFolder _folder;
    Engine _engine;
};

}  // namespace rail::engine
