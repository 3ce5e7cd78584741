#pragma once

#include <optional>

#include "engine/ui/joystick.h"

namespace rail::ui {

// A joystick that jumps to a touch on the left half of the screen, and back when it ends. Needs an overlay canvas.
class FixedJoystick final : public engine::Joystick {
protected:
    void Awake() override { startPos = GetTransform().Position(); }

private:
    void Update() override;
    void OnDisable() override { Rest(); }  // the touch may end while it is hidden
    void Rest();

    engine::Vector3 startPos;
    std::optional<int> _finger;  // that steers; none for a mouse
    bool isTouchDown = false;
};

}  // namespace rail::ui
