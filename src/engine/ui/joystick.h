#pragma once

#include "engine/scene/behaviour.h"
#include "engine/ui/pointer_event.h"
#include "engine/ui/pointer_handlers.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

enum class JoystickAxes : std::uint8_t { Both, Horizontal, Vertical };

// An on-screen stick: turns the pointer's offset from the centre of its background into a direction.
class Joystick : public Behaviour, public PointerHandler {
public:
    Joystick() : PointerHandler({PointerAct::Down, PointerAct::Drag, PointerAct::Up}) {}

    void OnPointerDown(PointerEvent& event) override { Steer(event.position); }
    void OnDrag(PointerEvent& event) override { Steer(event.position); }
    void OnPointerUp(PointerEvent&) override { Release(); }
    void Steer(Vector2 screenPoint);
    void Release() { Tilt({}); }

    Vector2 Direction() const;  // zero at rest; the background's edge is 1

    Ref<RectTransform> background;  // the joystick's own rectangle if null
    Ref<RectTransform> handle;      // centred in the background
    float handleRange = 1;          // how far the handle travels, in radii of the background
    float deadZone = 0;             // smaller tilts count as none
    JoystickAxes axes = JoystickAxes::Both;
    bool snaps = false;  // each axis of the direction is -1, 0 or 1

private:
    const RectTransform* Background() const;
    void Tilt(Vector2 tilt);

    Vector2 _tilt;
};

}  // namespace rail::engine
