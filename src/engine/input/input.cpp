/*
 * Collects device input and hands it out once to frames and once to fixed steps. Each device call
 * adds its change to the unseen part of both views. The loop runs Advance for each view in that
 * view's own phase, which moves the unseen part to where queries read it. Queries pick the view by
 * asking the clock whether a fixed step is running, while the pointer position is shared and
 * changes at once.
 */
#include "engine/input/input.h"

#include <algorithm>

#include "base/error/exception.h"
#include "engine/time/loop.h"

namespace rail::engine {

namespace {

// Indices into _views and into the views and seen arrays of each finger.
constexpr std::size_t frames = 0;
constexpr std::size_t steps = 1;

// Axis units per pixel or wheel notch.
constexpr float axisUnit = 0.1f;

}  // namespace

Input::Input() {
    Loop::Get().Join(Phase::Input, [this] { Advance(frames); });
    Loop::Get().Join(Phase::FixedStart, [this] { Advance(steps); });
}

const Input::View& Input::Now() const { return _views[Clock::Get().IsInFixedStep() ? steps : frames]; }

const ToggleView& Input::Button(int button) const {
    if (button < 0 || button >= buttonCount)
        throw OutOfRangeException("there is no mouse button " + std::to_string(button));
    return Now().toggles[static_cast<std::size_t>(button)];
}

// Keys come after the mouse buttons in the toggle arrays, so a key with the value 3 has toggle 5 +
// 3 = 8.
std::size_t Input::ToggleOf(Key key) {
    const auto index = static_cast<std::size_t>(key);
    if (index >= keyCount) throw OutOfRangeException("there is no key " + std::to_string(index));
    return buttonCount + index;
}

// A movement of 20 pixels since the last update gives 20 * 0.1 = 2. An unknown name throws.
float Input::Axis(std::string_view name) const {
    const View& view = Now();
    if (name == "Mouse X") return view.movement.x * axisUnit;
    if (name == "Mouse Y") return view.movement.y * axisUnit;
    if (name == "Mouse ScrollWheel") return view.scroll * axisUnit;
    throw ArgumentException("there is no input axis " + std::string(name));
}

void Input::MovePointer(Vector2 position) {
    for (View& view : _views) view.unseenMovement += position - _position;
    _position = position;
}

// Ignores a button number out of range, where Button throws.
void Input::SetButton(int button, bool isDown) {
    if (button >= 0 && button < buttonCount) Set(static_cast<std::size_t>(button), isDown);
}

void Input::SetKey(Key key, bool isDown) { Set(ToggleOf(key), isDown); }

void Input::Set(std::size_t toggle, bool isDown) {
    // A repeated report of the same state must not toggle again, or a held key would appear
    // released.
    if (_isDown[toggle] == isDown) return;
    _isDown[toggle] = isDown;
    for (View& view : _views) view.toggles[toggle].Toggle();
}

void Input::Scroll(float notches) {
    for (View& view : _views) view.unseenScroll += notches;
}

void Input::Type(std::string_view text) {
    for (View& view : _views) view.unseenTyped += text;
}

void Input::MoveFinger(int finger, Vector2 position) {
    const auto isDown = [](const Finger& other) { return other.isDown; };
    // Only fingers that are down match. A lifted one may still be waiting for a view to report it,
    // and a new touch with the same number then gets its own entry.
    auto moved =
        std::ranges::find_if(_fingers, [&](const Finger& other) { return other.isDown && other.number == finger; });
    if (moved == _fingers.end()) {
        // Without multi-touch, a new finger is ignored until the current one lifts.
        if (!isMultiTouchEnabled && std::ranges::any_of(_fingers, isDown)) return;
        moved = _fingers.insert(_fingers.end(),
                                {.number = finger, .position = position, .isDown = true, .seen = {position, position}});
        for (ToggleView& view : moved->views) view.Toggle();
    }
    const Vector2 before = std::exchange(moved->position, position);
    // Only the first finger that is still down moves the mouse. When it lifts, the next one takes
    // over with its next move.
    if (&*moved != &*std::ranges::find_if(_fingers, isDown)) return;
    _position = before;  // the jump from another finger's position isn't movement
    MovePointer(position);
    SetButton(0, true);
}

void Input::LiftFinger(int finger) {
    for (Finger& lifted : _fingers) {
        if (!lifted.isDown || lifted.number != finger) continue;
        lifted.isDown = false;
        for (ToggleView& view : lifted.views) view.Toggle();
    }
    // The left button stays down until the last finger lifts.
    if (std::ranges::none_of(_fingers, &Finger::isDown)) SetButton(0, false);
}

void Input::Advance(std::size_t viewIndex) {
    View& view = _views[viewIndex];
    for (ToggleView& toggle : view.toggles) toggle.Advance();
    view.movement = std::exchange(view.unseenMovement, {});
    view.scroll = std::exchange(view.unseenScroll, 0.0f);
    view.typed = std::exchange(view.unseenTyped, {});

    view.touches.clear();
    for (Finger& finger : _fingers) {
        ToggleView& toggle = finger.views[viewIndex];
        // A tap that begins and ends between two updates has two unseen toggles. This update
        // reports Began and the next one Ended.
        toggle.Advance();
        // The finger is up and this view has reported it; the entry remains only for the other
        // view.
        if (!toggle.IsHeld() && !toggle.WasReleased()) continue;
        const Vector2 movement = finger.position - std::exchange(finger.seen[viewIndex], finger.position);
        view.touches.push_back({.finger = finger.number,
                                .position = finger.position,
                                .movement = movement,
                                .phase = toggle.WasPressed()         ? TouchPhase::Began
                                         : toggle.WasReleased()      ? TouchPhase::Ended
                                         : movement == Vector2::zero ? TouchPhase::Stationary
                                                                     : TouchPhase::Moved});
    }
    // A lifted finger is dropped only after both frames and fixed steps have reported its end.
    std::erase_if(_fingers, [](const Finger& finger) {
        return !finger.isDown &&
               std::ranges::all_of(finger.views, [](const ToggleView& seen) { return seen.IsUpAndSeen(); });
    });
}

}  // namespace rail::engine
