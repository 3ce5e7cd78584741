#pragma once

#include "engine/scene/behaviour.h"

namespace rail {

// The panel of debug buttons on the screen. It has no buttons yet.
class DebugGui final : public engine::Behaviour {
public:
    void Show() { _isShown = true; }
    bool IsShown() const { return _isShown; }

private:
    bool _isShown = false;
};

}  // namespace rail
