/*
 * Turns pointer events into the handler's actions, each called with a copy of its data. A press
 * records position and time, Update turns a press held long enough into a long press, and release
 * or disabling ends it. Presses and releases go through Dispatch, which may give them to a special
 * handler behind this one; clicks, enters and exits stay here.
 */
#include "train/touch/touch_handler.h"

#include <utility>

#include "core/util/pointer_util.h"
#include "engine/time/clock.h"
#include "engine/time/notify.h"

namespace rail::train {

namespace {

constexpr float tapTolerance = 2;  // in pixels; a longer move is a drag

}  // namespace

TouchHandler::TouchHandler()
    : PointerHandler({engine::PointerAct::Down, engine::PointerAct::Up, engine::PointerAct::Click,
                      engine::PointerAct::Enter, engine::PointerAct::Exit}) {}

void TouchHandler::OnPointerDown(engine::PointerEvent& event) {
    if (std::exchange(_isHandle, false)) ClickLevel(clickUpAction);  // a second finger ends the first one's press
    pos = ToVector3(event.position);
    _pressed = true;
    _pressedTime = engine::Clock::Get().RealtimeSinceStartup();
    Dispatch(event, &TouchHandler::clickDownAction);
}

// With a long-press action set, a short press calls nothing on release. Otherwise the distance
// from the press decides: 1.5 pixels is a tap, 3 is not.
void TouchHandler::OnPointerUp(engine::PointerEvent& event) {
    _pressed = false;
    const bool wasHeld = std::exchange(_isHandle, false);
    if (longPressAcion) {
        if (wasHeld) ClickLevel(clickUpAction);
    } else if (Distance(ToVector3(event.position), pos) <= tapTolerance) {
        Dispatch(event, &TouchHandler::clickUpAction);
    }
}

void TouchHandler::ClickLevel(Action action) const {
    if (action) action(Value(data));
}

void TouchHandler::Update() {
    if (!_pressed || engine::Clock::Get().RealtimeSinceStartup() - _pressedTime < LongPressDuration) return;
    // Cleared so that one press fires only once, however long it is held.
    _pressed = false;
    _isHandle = longPressAcion != nullptr;
    engine::Notify(longPressAcion);
}

// A hidden object doesn't hear the release.
void TouchHandler::OnDisable() {
    _pressed = false;
    if (std::exchange(_isHandle, false)) ClickLevel(clickUpAction);
}

// The first special handler that has this action set takes the event in place of this one.
void TouchHandler::Dispatch(const engine::PointerEvent& event, Action TouchHandler::*action) const {
    for (const engine::RaycastHit& hit : PointerHitsAt(event.position)) {
        if (hit.object == event.hit.object) continue;
        const auto* behind = hit.object->GetComponent<TouchHandler>();
        if (behind != nullptr && behind->isSpecialCharacter && behind->*action) {
            behind->ClickLevel(behind->*action);
            return;
        }
    }
    ClickLevel(this->*action);
}

}  // namespace rail::train
