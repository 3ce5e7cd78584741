/*
 * Turns pointer events and fixed steps into clicks, long presses, hover notices and drags. A press
 * records its time, the fixed step compares that with the long press duration, and a long press
 * that fired swallows the click after it. The draggable variant resends drag events to a parent
 * scroll view until the pointer leaves the view's axis, then ends the view's drag and keeps the
 * rest for its own handler. IsDraging holds back clicks and long presses, while TrueDrag tells who
 * owns the drag.
 */
#include "ui/components/button_extension.h"

#include <cmath>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"
#include "engine/ui/event_system.h"
#include "engine/ui/scroll_view.h"

namespace rail::ui {

using engine::PointerAct;
using engine::PointerEvent;

void ButtonExtension::OnPointerDown(PointerEvent& event) {
    Button::OnPointerDown(event);
    if (event.button != engine::PointerButton::Left) return;
    isHandled = false;
    _pressed = true;
    _pressedTime = engine::Clock::Get().RealtimeSinceStartup();
}

void ButtonExtension::OnPointerUp(PointerEvent& event) {
    Button::OnPointerUp(event);
    _pressed = false;
}

void ButtonExtension::OnPointerEnter(PointerEvent& event) {
    Button::OnPointerEnter(event);
    _move = true;
    onMoveEnter.Notify();
}

void ButtonExtension::OnPointerExit(PointerEvent& event) {
    Button::OnPointerExit(event);
    _pressed = false;
    // Reports an exit only after an enter, and only once.
    if (std::exchange(_move, false)) onMoveExit.Notify();
}

void ButtonExtension::OnPointerClick(PointerEvent& event) {
    // The exchange comes first, so isHandled is cleared even when the click is refused, and a long
    // press costs one click only. With an interval of 3, a click 2 fixed steps after the last one
    // is dropped and doesn't restart the count.
    if (std::exchange(isHandled, false) || clickFrameRecord < clickIntervalFrame) return;
    Button::OnPointerClick(event);
    clickFrameRecord = 0;
}

void ButtonExtension::FixedUpdate() {
    clickFrameRecord = clickFrameRecord < clickIntervalFrame ? clickFrameRecord + 1 : clickIntervalFrame;
    if (!_pressed || engine::Clock::Get().RealtimeSinceStartup() - _pressedTime < LongPressDuration) return;
    isHandled = true;
    // Ends the press, or every later step would report the same long press again.
    _pressed = false;
    onLongPress.Notify();
}

// A button that is hidden while pressed never sees the release.
void ButtonExtension::OnDisable() {
    Button::OnDisable();
    _pressed = false;
}

ButtonMultipleInOneExtension::ButtonMultipleInOneExtension() {
    AlsoHandle({PointerAct::BeginDrag, PointerAct::Drag, PointerAct::EndDrag});
}

// Replaces the cached parent, so a null parent with autoFindParent makes the next ParentExcute
// search again. It leaves scrollDirect alone: with a given parent and a direction of None, the
// button never takes the drag from it.
void ButtonMultipleInOneExtension::SetCanDrag(bool canDrag, engine::GameObject* parentScroll, bool autoFindParent) {
    HOT_PATCH(ButtonMultipleInOneExtension, SetCanDrag, canDrag, parentScroll, autoFindParent);
    TrueDrag = false;
    parentExcute = parentScroll;
    CanDrag = canDrag;
    AutoFindParent = autoFindParent;
}

// AutoFindParent and LimitDis keep their values, so a cleared button can still find a scroll view
// by itself.
void ButtonMultipleInOneExtension::Clear() {
    HOT_PATCH(ButtonMultipleInOneExtension, Clear);
    scrollDirect = ScrollDirect::None;
    TrueDrag = IsDraging = CanDrag = false;
    parentExcute = nullptr;
    beginDrag = onDrag = endDrag = nullptr;
}

engine::GameObject* ButtonMultipleInOneExtension::ParentExcute() {
    if (parentExcute || !AutoFindParent) return parentExcute.Get();
    // The search starts at the button's own object and the nearest view wins. A view that scrolls
    // both ways counts as vertical.
    for (const engine::Transform* place = &GetTransform(); place != nullptr; place = place->Parent()) {
        const auto* view = place->GetComponent<engine::ScrollView>();
        if (view == nullptr) continue;
        scrollDirect = view->vertical ? ScrollDirect::Vertical : ScrollDirect::Horizontal;
        parentExcute = place->Owner();
        break;
    }
    return parentExcute.Get();
}

void ButtonMultipleInOneExtension::PassDragEvent(PointerEvent& event, PointerAct act) {
    engine::GameObject* parent = ParentExcute();
    // A scroll view on the button's own object already gets the event, and passing it would recurse.
    if (parent != nullptr && parent != &Owner()) engine::EventSystem::Execute(*parent, act, event);
}

void ButtonMultipleInOneExtension::OnPointerClick(PointerEvent& event) {
    if (!IsDraging) ButtonExtension::OnPointerClick(event);
}

void ButtonMultipleInOneExtension::OnBeginDrag(PointerEvent& event) {
    _drag = &event;
    IsDraging = true;
    TrueDrag = false;
    // Calls a copy, so that the handler may clear or replace beginDrag while it runs.
    if (const DragHandler handler = beginDrag) handler(event);
    PassDragEvent(event, PointerAct::BeginDrag);
    DragStartPos = event.position;
}

void ButtonMultipleInOneExtension::OnDrag(PointerEvent& event) {
    // Without a parent, the first drag event is enough to take the drag. The event that takes it
    // also goes on to onDrag below.
    if (CanDrag && !TrueDrag && (ParentExcute() == nullptr || HasLeftAxis(event.position))) {
        TrueDrag = true;
        PassDragEvent(event, PointerAct::EndDrag);
    }
    if (!CanDrag || !TrueDrag) {
        PassDragEvent(event, PointerAct::Drag);
    } else if (const DragHandler handler = onDrag) {
        handler(event);
    }
}

void ButtonMultipleInOneExtension::OnEndDrag(PointerEvent& event) {
    // Cleared before the calls below, so the handler already sees a finished drag.
    IsDraging = TrueDrag = false;
    PassDragEvent(event, PointerAct::EndDrag);
    if (const DragHandler handler = endDrag) handler(event);
}

void ButtonMultipleInOneExtension::FixedUpdate() {
    // During a drag, neither the long press check nor the count of steps since the last click
    // advances.
    if (!IsDraging) ButtonExtension::FixedUpdate();
}

// A grid hides the cells that it reuses, also the one that the player scrolls by. The scroll view then gets the rest of
// the drag directly, or it would stop and never learn of the release.
void ButtonMultipleInOneExtension::OnDisable() {
    ButtonExtension::OnDisable();
    // If the button had taken the drag, the parent's drag was already ended, so only an untaken
    // one is handed over.
    if (IsDraging && _drag) {
        _drag->isClick = false;
        if (!TrueDrag && parentExcute) _drag->dragged = parentExcute;
    }
    IsDraging = TrueDrag = false;
}

bool ButtonMultipleInOneExtension::HasLeftAxis(engine::Vector2 position) const {
    if (scrollDirect == ScrollDirect::None) return false;
    const engine::Vector2 moved = position - DragStartPos;
    const bool isVertical = scrollDirect == ScrollDirect::Vertical;
    const float along = std::abs(isVertical ? moved.y : moved.x);
    const float across = std::abs(isVertical ? moved.x : moved.y);
    // In a vertical view with a limit of 5, a move of 12 sideways and 4 up leaves the axis, but 12
    // sideways and 15 up doesn't, nor does exactly 5 sideways.
    return across > along && across > LimitDis;
}

}  // namespace rail::ui
