/*
 * Turns a pointer position on the screen into a tilt and moves the handle to match. `Steer`
 * converts the point into the background's local space and scales it by half the size, `Tilt`
 * stores the result and places the handle, and `Direction` reads it, snapped if asked. Releasing
 * goes through `Tilt` as well, with zero.
 */
#include "engine/ui/joystick.h"

#include "engine/scene/game_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/screen_points.h"

namespace rail::engine {

namespace {

const Camera* JoystickCamera(const Transform& joystick) {
    for (const Transform* node = &joystick; node != nullptr; node = node->Parent()) {
        if (const auto* canvas = node->GetComponent<Canvas>()) return canvas->EventCamera();
    }
    return nullptr;
}

}  // namespace

void Joystick::Steer(Vector2 screenPoint) {
    const RectTransform* area = Background();
    if (area == nullptr) return;
    const Rect place = area->GetRect();
    const std::optional<Vector2> point = ScreenToLocal(*area, screenPoint, JoystickCamera(*area));
    if (!point || place.width <= 0 || place.height <= 0) return;

    const Vector2 offset = *point - place.Center();
    const Vector2 tilt{axes == JoystickAxes::Vertical ? 0 : 2 * offset.x / place.width,
                       axes == JoystickAxes::Horizontal ? 0 : 2 * offset.y / place.height};
    const float length = Length(tilt);
    // Limits the tilt to a circle: the background's corner, (1, 1), becomes (0.71, 0.71).
    Tilt(length <= deadZone ? Vector2() : tilt / std::max(length, 1.0f));
}

Vector2 Joystick::Direction() const {
    if (!snaps) return _tilt;
    constexpr float threshold = 0.38268f;  // sin 22.5°, which makes eight equal sectors
    const auto snap = [](float part) { return std::abs(part) < threshold ? 0 : std::copysign(1.0f, part); };
    // Normalized first, so only the angle counts: (0.2, 0.05) becomes (0.97, 0.24) and snaps to
    // (1, 0).
    const Vector2 unit = Normalize(_tilt);
    return {snap(unit.x), snap(unit.y)};
}

const RectTransform* Joystick::Background() const {
    return background ? background.Get() : GetComponent<RectTransform>();
}

void Joystick::Tilt(Vector2 tilt) {
    _tilt = tilt;
    const RectTransform* area = Background();
    if (handle && area != nullptr) handle->SetAnchoredPosition(tilt * area->GetRect().Size() * (handleRange / 2));
}

}  // namespace rail::engine
