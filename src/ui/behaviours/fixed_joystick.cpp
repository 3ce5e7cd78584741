#include "ui/behaviours/fixed_joystick.h"

#include "engine/input/input.h"
#include "engine/platform/screen.h"

namespace rail::ui {

void FixedJoystick::Update() {
    const engine::Input& input = engine::Input::Get();
    const engine::Vector2 pointer = input.MousePosition();
    const int middle = engine::Screen::Get().resolution.width / 2;
    if (input.WasButtonPressed() && pointer.x < static_cast<float>(middle)) {
        GetTransform().SetPosition({pointer.x, pointer.y, 0});
        isTouchDown = true;
    } else if (input.WasButtonReleased()) {
        Rest();
    }
    if (isTouchDown) Steer(pointer);
}

void FixedJoystick::Rest() {
    GetTransform().SetPosition(startPos);
    Release();
    isTouchDown = false;
}

}  // namespace rail::ui
