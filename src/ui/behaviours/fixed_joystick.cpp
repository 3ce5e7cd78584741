/*
 * Moves the stick to where a press begins and steers it each update until the release, a lost
 * finger or a disable sends it back to startPos. Update and Rest share isTouchDown and _finger;
 * without a finger, the mouse position steers.
 */
#include "ui/behaviours/fixed_joystick.h"

#include <algorithm>

#include "engine/input/input.h"
#include "engine/platform/screen.h"

namespace rail::ui {

void FixedJoystick::Update() {
    const engine::Input& input = engine::Input::Get();
    const std::vector<engine::Touch>& touches = input.Touches();
    engine::Vector2 pointer = input.MousePosition();
    const int middle = engine::Screen::Get().resolution.width / 2;
    // With a width of 1920, a press at x 959 is taken and one at 960 is not.
    if (input.WasButtonPressed() && pointer.x < static_cast<float>(middle)) {
        GetTransform().SetPosition({pointer.x, pointer.y, 0});
        const auto began = std::ranges::find(touches, engine::TouchPhase::Began, &engine::Touch::phase);
        _finger = began == touches.end() ? std::nullopt : std::optional(began->finger);
        isTouchDown = true;
    } else if (input.WasButtonReleased()) {
        Rest();
    } else if (isTouchDown && _finger) {
        // When this finger lifts, the mouse position jumps to the next one.
        const auto own = std::ranges::find(touches, *_finger, &engine::Touch::finger);
        // A finger that has vanished from the list counts as lifted, so a missed Ended phase can't
        // leave the stick held.
        if (own == touches.end() || own->phase == engine::TouchPhase::Ended) return Rest();
        pointer = own->position;
    }
    if (isTouchDown) Steer(pointer);
}

void FixedJoystick::Rest() {
    GetTransform().SetPosition(startPos);
    Release();
    isTouchDown = false;
}

}  // namespace rail::ui
