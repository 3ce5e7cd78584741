#pragma once

#include "base/text/string.h"
#include "engine/scene/behaviour.h"

namespace rail {

// Draws the console by its status: the latest lines, with a button for each command or a field to type into.
class ConsoleView final : public engine::Behaviour {
public:
    static void Ensure();  // creates the one that outlives scenes, if there is none

private:
    void Update() override;

    String _typed = "";
};

// The console's commands as buttons over the running game, without its lines and without capturing input.
class DebugGui final : public engine::Behaviour {
public:
    void Show() { _isShown = true; }
    bool IsShown() const { return _isShown; }

private:
    void Update() override;

    bool _isShown = false;
};

}  // namespace rail
