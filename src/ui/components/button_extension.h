#pragma once

#include <cstdint>
#include <functional>

#include "engine/ui/selectable.h"
#include "ui/components/scroll_direct.h"

namespace rail::ui {

// A button control with long presses, hover events and a minimum interval between clicks.
class ButtonExtension : public engine::Button {
public:
    void ResetClickFrameRecord() { clickFrameRecord = clickIntervalFrame; }  // accepts the next click

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerEnter(engine::PointerEvent& event) override;
    void OnPointerExit(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;

    float LongPressDuration = 0.9f;       // in real seconds, so that it works while the game is paused
    std::int32_t clickIntervalFrame = 3;  // in fixed steps
    std::int32_t clickFrameRecord = 0;    // fixed steps since the last click, up to the interval
    bool isHandled = false;               // a long press has consumed the current press
    engine::Listeners<> onLongPress, onMoveEnter, onMoveExit;

protected:
    void FixedUpdate() override;
    void OnDisable() override;

private:
    double _pressedTime = 0;
    bool _pressed = false;
    bool _move = false;  // the pointer is over the button
};

// A button control that can also be dragged. Inside a scroll view, the view keeps the drag until the pointer has
// clearly moved across its axis.
class ButtonMultipleInOneExtension final : public ButtonExtension {
public:
    using DragHandler = std::function<void(engine::PointerEvent& event)>;

    ButtonMultipleInOneExtension();

    void SetCanDrag(bool canDrag, engine::GameObject* parentScroll, bool autoFindParent);
    void Clear();

    engine::GameObject* ParentExcute();  // receives the drags that the button doesn't take; may be null
    void PassDragEvent(engine::PointerEvent& event, engine::PointerAct act);

    void OnPointerClick(engine::PointerEvent& event) override;
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;

    bool IsDraging = false;
    bool CanDrag = false;
    bool TrueDrag = false;  // the button has taken the current drag
    float LimitDis = 5;     // pixels across the axis
    ScrollDirect scrollDirect = ScrollDirect::None;
    bool AutoFindParent = false;
    engine::Vector2 DragStartPos;
    DragHandler beginDrag, onDrag, endDrag;

private:
    void FixedUpdate() override;
    void OnDisable() override;
    bool HasLeftAxis(engine::Vector2 position) const;

    Ref<engine::GameObject> parentExcute;
    Ref<engine::PointerEvent> _drag;  // the latest
};

}  // namespace rail::ui
